/** A function of one object that computes once for each and keeps the result as long as the object lives. */
export function rememberFor<Input extends object, Result>(compute: (input: Input) => Result): (input: Input) => Result {
  const results = new WeakMap<Input, { readonly value: Result }>();
  return (input) => {
    let result = results.get(input);
    if (result === undefined) {
      result = { value: compute(input) };
      results.set(input, result);
    }
    return result.value;
  };
}
