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

/** The value under a key, computed when somebody first asks for it. */
export function getOrCompute<Key, Value>(known: Map<Key, Value>, key: Key, compute: () => Value): Value {
  if (!known.has(key)) known.set(key, compute());
  return known.get(key)!;
}
