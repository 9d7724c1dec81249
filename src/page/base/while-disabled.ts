/** Does something for which a button was pressed. Until it is done, the button cannot be pressed again. */
export async function whileDisabled<Result>(
  pressed: HTMLButtonElement,
  work: () => Promise<Result>,
  label = pressed.textContent,
): Promise<Result> {
  const before = pressed.textContent;
  pressed.disabled = true;
  pressed.textContent = label;
  try {
    return await work();
  } finally {
    pressed.disabled = false;
    pressed.textContent = before;
  }
}
