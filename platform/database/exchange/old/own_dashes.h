// Release 12 has one length for the dashes of all objects. Those that are longer or shorter get a linetype of
// their own there.
#pragma once

#include <cstdint>
#include <map>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbEntity;
class ZrDbImpDatabase;

namespace zr
{

class OwnDashes
{
public:
    struct Kind {
        std::uint64_t linetype = 0; // its handle
        float longer = 1;
        auto operator<=>(const Kind&) const = default;
    };
    struct Linetype {
        ZrDbObjectId original;
        ZrString name; // whoever writes the file gives it
    };

    OwnDashes(ZrDbImpDatabase& drawing, ZrDbObjectId sheet);

    double scale() const { return m_scale; } // of all others: LTSCALE of the file
    // Views of a sheet show dashes as long as they are in the model, where both lengths can't be had.
    bool isMeasuredInModel() const { return m_onSheet != 1; }

    std::map<Kind, Linetype>& linetypes() { return m_linetypes; }
    ZrString of(const ZrDbEntity& entity, ZrDbObjectId block) const; // empty: those that all have

private:
    void gather(ZrDbObjectId block);
    Kind kindOf(const ZrDbEntity& entity, ZrDbObjectId block, ZrDbObjectId& linetype) const;

    ZrDbImpDatabase& m_drawing;
    const ZrDbObjectId m_sheet;
    const double m_scale, m_onSheet;
    std::map<Kind, Linetype> m_linetypes;
};

} // namespace zr
