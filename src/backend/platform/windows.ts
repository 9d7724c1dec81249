import { linux } from "./linux";
import type { System } from "./system";
export const windows: System = { ...linux, isWindows: true };
