/*
 * Defines the lock at namespace scope, and one thread may take it repeatedly.
 */
#include "validation/main_lock.h"

CRecursiveMutex cs_main;
