// The pipes of Windows have rules of their own.
import "./instance.test";
