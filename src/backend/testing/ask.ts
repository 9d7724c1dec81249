import type { ReplyTo, Request, RequestName } from "#shared/bridge";
import type { TestPlatform } from "./platform";

/** Asks as the page would, and lets the time pass until the reply is there. Each dialog takes one of the answers. */
export async function ask<Name extends RequestName>(
  platform: TestPlatform,
  name: Name,
  request?: Request<Name>,
  ...answers: (string | boolean)[]
): Promise<ReplyTo<Name>> {
  platform.answers.push(...answers);
  let isAnswered = false;
  const reply = platform.window().ask(name, request);
  const end = () => {
    isAnswered = true;
  };
  reply.then(end, end);
  while (!isAnswered) await platform.clock.turn(10);
  return reply;
}
