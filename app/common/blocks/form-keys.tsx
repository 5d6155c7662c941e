import { createContext, use, useCallback, useLayoutEffect, useState, type ComponentRef, type ReactNode } from 'react';
import { Platform, type TextInput, type TextInputProps } from 'react-native';
import { usePicking } from './pickers.ts';

export type Input = ComponentRef<typeof TextInput>;
type Fields = { inputs: Input[]; register: (input: Input) => () => void; submit: () => void };

const FormContext = createContext<Fields | undefined>(undefined);

/** The bit of `compareDocumentPosition` that says that the other node comes first. */
const preceding = 2;
const topToBottom = (one: Input, other: Input) => (one.compareDocumentPosition?.(other) & preceding ? 1 : -1);

/**
 * Enter moves from each text field inside it to the next, and submits from the last. `FormPage` has one; a screen that
 * lays out its own fields and button wraps them in it.
 */
export function Form({ onSubmit, busy, children }: { onSubmit: () => void; busy?: boolean; children: ReactNode }) {
  const picking = usePicking();
  const [inputs, setInputs] = useState<Input[]>([]);
  const register = useCallback((input: Input) => {
    setInputs(before => [...before, input]);
    return () => setInputs(before => before.filter(other => other !== input));
  }, []);
  const submit = () => {
    if (!busy && !picking) onSubmit();
  };
  return <FormContext value={{ inputs: [...inputs].sort(topToBottom), register, submit }}>{children}</FormContext>;
}

/** The properties that give a text field its Enter key. `onSubmit` takes the place of what the form would do. */
export function useEnterKey(input: Input | null, { multiline, readOnly }: TextInputProps, onSubmit?: () => void) {
  const { inputs = [], register, submit } = use(FormContext) ?? {};
  useLayoutEffect(() => (input && !readOnly ? register?.(input) : undefined), [input, readOnly, register]);
  if (multiline || readOnly) return {};
  const next = onSubmit ? undefined : inputs[inputs.indexOf(input!) + 1];
  const isBrowser = Platform.OS === 'web';
  return {
    enterKeyHint: next && 'next',
    // On a phone the last field's key is how people close the keyboard, so it must not save.
    onSubmitEditing: next ? () => next.focus() : (onSubmit ?? (isBrowser ? submit : undefined)),
    blurOnSubmit: !next && !isBrowser,
  } satisfies TextInputProps;
}
