import { inheritanceAuditLog } from "../heirs/audit/log";

/** Every run of a calculation is noted here, and compared when somebody asks for the result. */
export const calculationLog = inheritanceAuditLog(() => performance.timeOrigin + performance.now());
