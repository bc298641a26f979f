/*
 * Hashing a script needs the complete CScript, which the header merely declares.
 */
#include "script/destination.h"

#include "chaindata/script.h"
#include "script/hash160.h"

CScriptID::CScriptID(const CScript& script) : num160(Hash160(script)) {}
