#include "foundation/serialize.h"

void ThrowStreamFailure(const char* text)
{
    throw std::ios_base::failure(text);
}
