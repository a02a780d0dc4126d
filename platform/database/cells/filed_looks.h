// Colours and lines of tables in drawing files.
#pragma once

#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbTableStyle.h"

namespace zr
{

inline void writeColor(ZrDbDwgFiler& filer, const ZrCmEntityColor& color)
{
    filer.writeUInt(color.getRGBM());
}
inline ZrCmEntityColor readColor(ZrDbDwgFiler& filer)
{
    ZrCmEntityColor color;
    color.setRGBM(static_cast<std::uint32_t>(filer.readUInt()));
    return color;
}

inline void writeRule(ZrDbDwgFiler& filer, const TableRule& rule)
{
    writeColor(filer, rule.color);
    filer.writeInt(rule.weight);
    filer.writeBool(rule.isVisible);
}
inline TableRule readRule(ZrDbDwgFiler& filer)
{
    TableRule rule;
    rule.color = readColor(filer);
    rule.weight = static_cast<short>(filer.readInt());
    rule.isVisible = filer.readBool();
    return rule;
}

} // namespace zr
