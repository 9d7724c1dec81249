import { auditInDetail } from "../page/diagnostics/audit/detailed";
import { time } from "./timing";

/** Prints how long it takes to find out whether something is wrong. */
export async function benchDiagnostics(): Promise<void> {
  await time({
    "audit the inheritance in detail": (chart) => () => {
      // Nothing is known of these cards from the run before.
      const document = { ...chart, cards: chart.cards.map((card) => ({ ...card, dataset: { ...card.dataset } })) };
      return auditInDetail({ document, options: {}, isEditorOpen: false }, Date.now);
    },
  });
}
