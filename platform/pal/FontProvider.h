// The fonts of this machine, by name. The fonts layer knows them.
#pragma once

#include "runtime/ZrStringArray.h"

namespace Quenlark::Zorvexa::PAL
{
class FontProvider
{
public:
    static FontProvider* get();
    virtual ~FontProvider() = default;
    virtual ZrStringArray fontNames() const = 0;
};
} // namespace Quenlark::Zorvexa::PAL
