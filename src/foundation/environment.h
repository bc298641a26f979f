#pragma once

// What a program arranges with the system before it does anything else.

// Called first by every program's main: standard streams that belong to no file of ours, a locale that exists, new
// files that only their owner can read, and no death by writing to a closed connection. Ctrl-C still ends the program.
void PrepareEnvironment();

// For programs that run until IsShutdownRequested: SIGTERM and SIGINT request the orderly shut-down, and
// SIGHUP has debug.log opened anew.
void HandleControlSignals();

// Asks for room for `nWanted` peers' sockets beside the program's own 150 files. How many there is room for: below zero
// when even the program's own files have none.
int RaiseOpenFileLimit(int nWanted);
