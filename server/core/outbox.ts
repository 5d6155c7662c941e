export type Message = { to: string; subject: string; text: string };

/**
 * Texts and mails leave the server through here. This server has no provider: it keeps the latest for tests, and who
 * runs it reads them on the terminal.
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
