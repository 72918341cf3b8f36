// The server that SocketIoTest connects to. It uses the official Socket.IO library.
//
//   node tests/net/SocketIoServer.mjs PORT [KEY CERTIFICATE]
//
// Port 0 stands for any free port. The server prints the port that it uses. With the files for a TLS key and its certificate, it
// accepts only encrypted connections.
import { createServer } from "node:http";
import { createServer as createSecureServer } from "node:https";
import { readFileSync } from "node:fs";
import { Server } from "socket.io";

const [port, key, certificate] = process.argv.slice(2);
const http = key ? createSecureServer({ key: readFileSync(key), cert: readFileSync(certificate) }) : createServer();
const io = new Server(http, { pingInterval: 200, pingTimeout: 2000 });

// Packets that are damaged, or that no server should send.
const invalidPackets = [
  "",
  "2/race,",
  "2/race,{oops",
  "2/race,[]",
  "2/race,[1]",
  "2/race,{}",
  "3/race,[1]",
  "3/race,99[1]",
  "9",
  "2/none,[\"x\"]",
  "51-/race,[\"x\",{\"_placeholder\":true,\"num\":0}]",
  "2/race,99999999999999999999[\"x\"]",
];

const notes = []; // texts that clients have sent, also over earlier connections

io.of("/race").on("connection", socket => {
  // Requests with a reply
  socket.on("lt", (value, reply) => reply(value + 1));
  socket.on("sum", (...values) => {
    const reply = values.pop();
    reply({ n: "sum", v: values.reduce((a, b) => a + b) });
  });
  socket.on("note", text => notes.push(text));
  socket.on("notes", reply => reply(notes));
  socket.on("headers", reply => reply(socket.handshake.headers["event_id"], socket.handshake.auth["event_id"]));

  // Sends two messages that expect a reply from the client. The test replies only to the first one.
  socket.on("ask", () => {
    socket.emit("rg", "player", { c: 2 }, 5, (...answer) => socket.emit("answer", answer));
    socket.emit("never", 1, () => socket.emit("answer", ["wrong"]));
  });

  // Sends messages with the same name, but with values of different types.
  socket.on("fail", () => {
    socket.emit("error", { message: "Info", data: "closed" });
    socket.emit("error", "plain");
  });

  // Sends invalid packets and binary data. The client has to ignore them, and receive the text after them.
  socket.on("garble", () => {
    for (const packet of invalidPackets) socket.conn.write(packet);
    socket.emit("after", Buffer.from("bytes"));
    socket.emit("after", "all is well");
  });

  // Sends a message of 20 MB, which is larger than the client accepts.
  socket.on("flood", () => socket.emit("after", "x".repeat(20 << 20)));

  // Stops the pings, but goes on sending messages.
  socket.on("trickle", () => {
    clearTimeout(socket.conn.pingIntervalTimer);
    clearTimeout(socket.conn.pingTimeoutTimer);
    const timer = setInterval(() => (socket.connected ? socket.emit("tick") : clearInterval(timer)), 50);
  });

  socket.on("leave", () => socket.disconnect());
});

io.of("/friends").on("connection", socket => {
  socket.emit("register", 1);
  socket.on("request", (id, reply) => reply(id > 0));
});

// Refuses all connections.
io.of("/closed").use((socket, next) => next(new Error("not today")));

http.listen(Number(port), "127.0.0.1", () => console.log(http.address().port));

// The test stops this server. If the test crashes instead, the server ends by itself.
const test = process.ppid;
setInterval(() => process.ppid === test || process.exit(), 500);
