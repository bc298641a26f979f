// Gives the build a target to compile common_headers.h with.
