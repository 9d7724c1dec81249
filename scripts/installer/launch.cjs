// The first lines of the installed program. In here, `require` knows only Node.js's own modules.
const load = require("node:module").createRequire(process.execPath);
// The back end runs each Windows dialog as `-e script` in a process of its own.
if (process.argv[2] === "-e") new Function("require", process.argv[3] ?? "")(load);
else load("./start.cjs");
