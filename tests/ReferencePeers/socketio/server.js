// A server to judge the game's chat client. It prints its port, and ends with its standard input.
import { createServer } from "node:http";
import { Server } from "socket.io";

const http = createServer();
const room = new Server(http, { pingInterval: 300, pingTimeout: 2000 }).of("/rt");
room.use((socket, next) => next(socket.handshake.auth.token === "good" ? undefined : new Error("UNAUTHORIZED")));
room.on("connection", socket => {
  socket.emit("sys:hello", { proto: 1, user: { id: "ann", nickName: "Änn 💬" } });
  socket.on("echo", (payload, answer) => answer(payload));
  socket.on("silence", () => {});
  socket.on("again", payload => socket.emit("again", payload));
  socket.on("flood", count => { for (let i = 0; i < count; i++) socket.emit("again"); });
  socket.on("leave", () => socket.disconnect(true));
});
http.listen(0, "127.0.0.1", () => console.log(http.address().port));
process.stdin.on("end", () => process.exit()).resume();
