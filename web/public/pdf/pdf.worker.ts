import "../../older-browsers.js";
import "pdfjs-dist/legacy/build/pdf.worker.mjs";
