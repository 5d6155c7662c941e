export type Message = { to: string; subject: string; text: string };

/**
 * All texts and mails go through here. There is no provider: they are printed on the terminal, and the latest are kept
 * for tests.
 */
export function openOutbox(print: (line: string) => void = () => {}) {
  const messages: Message[] = [];
  return {
    messages,
    send(message: Message) {
      messages.push(message);
      if (messages.length > 200) messages.shift();
      print(`To ${message.to}: ${message.text}`);
    },
    latest: (to: string) => messages.findLast(message => message.to === to),
  };
}
export type Outbox = ReturnType<typeof openOutbox>;
