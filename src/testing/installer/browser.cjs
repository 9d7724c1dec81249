// Stands in for the browser under Wine, which has none: a real one outside does what this one is told.
const { createReadStream, createWriteStream } = require("node:fs");
const { connect } = require("node:net");

const outside = connect(Number(process.env.BROWSER_PORT), "127.0.0.1");
outside.write(`${JSON.stringify(process.argv.slice(2))}\0`);
createReadStream("", { fd: 3 }).pipe(outside);
outside.pipe(createWriteStream("", { fd: 4 }));
outside.on("close", () => process.exit());
