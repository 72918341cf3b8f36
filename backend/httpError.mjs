// An error that is the caller's fault. The server replies with this HTTP status, and with the message as text.
export class HttpError extends Error {
  constructor(status, message) {
    super(message);
    this.status = status;
  }
}
