// The server of SocketIoTest: PORT (0: any free one; printed), then a key and a certificate for TLS.
import { createServer } from "node:http";
import { createServer as createSecureServer } from "node:https";
import { readFileSync } from "node:fs";
import { Server } from "socket.io";

const [port, key, certificate] = process.argv.slice(2);
const http = key ? createSecureServer({ key: readFileSync(key), cert: readFileSync(certificate) }) : createServer();
const io = new Server(http, { pingInterval: 200, pingTimeout: 2000 });

const notes = [];
io.of("/race").on("connection", socket => {
  socket.on("lt", (value, reply) => reply(value + 1));
  socket.on("sum", (...values) => values.pop()({ n: "sum", v: values.reduce((a, b) => a + b) }));
  socket.on("note", text => notes.push(text));
  socket.on("notes", reply => reply(notes));
  socket.on("headers", reply => reply(socket.handshake.headers["event_id"], socket.handshake.auth["event_id"]));
  socket.on("ask", async () => {
    socket.emit("rg", "player", { c: 2 }, 5, (...answer) => socket.emit("answer", answer));
    socket.emit("never", 1, () => socket.emit("answer", ["wrong"]));
  });
  socket.on("fail", () => {
    socket.emit("error", { message: "Info", data: "closed" });
    socket.emit("error", "plain");
  });
  socket.on("garble", () => {
    for (const text of ["", "2/race,", "2/race,{oops", "2/race,[]", "2/race,[1]", "2/race,{}", "3/race,[1]", "3/race,99[1]", "9", "2/none,[\"x\"]",
      "51-/race,[\"x\",{\"_placeholder\":true,\"num\":0}]", "2/race,99999999999999999999[\"x\"]"]) socket.conn.write(text);
    socket.emit("after", Buffer.from("bytes"));
    socket.emit("after", "all is well");
  });
  socket.on("flood", () => socket.emit("after", "x".repeat(20 << 20)));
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
io.of("/closed").use((socket, next) => next(new Error("not today")));

http.listen(Number(port), "127.0.0.1", () => console.log(http.address().port));

// Also when the test crashes.
const parent = process.ppid;
setInterval(() => process.ppid === parent || process.exit(), 500);
