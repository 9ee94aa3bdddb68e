/* Linked into every program of the check build. With the interception the leak checker crashes at exit now and then,
   on a range of thread-local storage that it has guessed wrongly. */
__attribute__((visibility("default"))) const char *__asan_default_options(void) { return "intercept_tls_get_addr=0"; }
