// Reads an answer of the workshop and writes a question, by a schema typed in by hand: node workshop.js ENVELOPE_IN_BASE64
import protobuf from "protobufjs";

const records = await protobuf.load(new URL("workshop.proto", import.meta.url).pathname);
const read = (name, bytes) => records.lookupType(name).toObject(records.lookupType(name).decode(bytes), { longs: Number });
const envelope = read("WorkshopMessage", Buffer.from(process.argv[2], "base64"));
console.log(envelope.messageType, JSON.stringify(read("RspQueryModPackage", envelope.body)));
const question = { clientMeta: { clientLang: "RU", platform: 1, engineVersion: 2 }, page: 3, keyword: "Танк" };
console.log(Buffer.from(records.lookupType("CmdQueryModPackage").encode(question).finish()).toString("base64"));
