import { currentDocument } from "../document/store";
import { relationshipInspector } from "../persons/inspection/inspector";

const timeText = () => new Date().toISOString();

export const diagnosticsNames = {
  __zelkoraRelationshipInspector: relationshipInspector(() => currentDocument().cards, timeText),
};
