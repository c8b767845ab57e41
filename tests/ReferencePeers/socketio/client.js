// A client to judge the server's chat. It prints what it meets, a line each: node client.js ADDRESS TOKEN PEER
import { io } from "socket.io-client";

/**
 * Sends a friend one message, then asks for the history and for a clan's chat, each step waiting
 * for the server's acknowledgement, so that the answers are printed in a fixed order. A refused or
 * closed connection ends the process.
 */
const [address, token, peer] = process.argv.slice(2);
const socket = io(`${address}/rt`, { transports: ["websocket"], auth: { token }, reconnection: false });
socket.on("connect_error", error => { console.log("refused", error.message); process.exit(); });
socket.on("disconnect", reason => { console.log("disconnected", reason); process.exit(); });
socket.on("chat:friend:message", push => console.log("message", push.peerId, push.message.text));
socket.on("sys:hello", async hello => {
  console.log("hello", hello.user.nickName);
  const sent = await socket.emitWithAck("chat:friend:send", { peerId: peer, text: "Grüße 💬" });
  console.log("sent", sent.ok, sent.data.message.senderId);
  const history = await socket.emitWithAck("chat:friend:history", { peerId: peer });
  console.log("history", history.data.messages.map(line => line.text).join());
  const refusal = await socket.emitWithAck("chat:clan:history", { clanId: "none" });
  console.log("clan", refusal.ok, refusal.error.code);
  // Listens only after the steps above, so the line stands for the first ping that comes after
  // them.
  socket.io.engine.once("ping", () => console.log("ping"));
});
