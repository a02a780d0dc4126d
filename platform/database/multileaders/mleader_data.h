// What multileaders keep.
#pragma once

#include <optional>

#include "database/block_values.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"

namespace zr
{

class MLeaderData : public ZrDbImpEntity
{
public:
    static constexpr std::uint32_t allFields = ~0u;

    const ZrDbExtrusion* extrusion() const override { return &plane; }
    void fields(Fields& f) override;
    ZrMLeaderLook shownLook(const ZrDbMLeader& leader) const;
    void setOwnFields(std::uint32_t fields); // the others become as usual
    // Where the note and the ends of its lines are, and back. False: it has other lines now.
    std::vector<double> place() const;
    bool setPlace(const std::vector<double>& place);
    // The note and the ends of the lines: round the first end, as many times farther from it.
    void enlargeRoundEnd(double factor);
    void moveNote(const ZrGeVector3d& offset); // with the ends; it changes its side when it passes an arrow

    ZrDbStub* style = nullptr; // null: the drawing's current one
    ZrMLeaderLook look;        // what counts of it is its own
    std::uint32_t ownFields = 0;
    std::vector<ZrDbMLeader::Leader> leaders;

    ZrDbExtrusion plane;
    ZrGePoint3d location; // of the text or block
    ZrGeVector3d direction{1, 0, 0};

    // A text, for size 1.
    ZrString contents;
    double width = 0, spacing = 1;
    int attachment = ZrDbMText::kTopLeft; // what of it lies at the location
    bool isExact = false;
    TextMask mask;

    BlockValues attributes;
};

MLeaderData& dataOf(const ZrDbMLeader* leader);
Zorv::ErrorStatus takeText(ZrDbMLeader& leader, const ZrDbMText& text); // its lines stay where they are
// Its text. Those in its symbol count as one, so that they share a field. Nothing: it has none.
constexpr wchar_t betweenTexts = L'\x1F'; // values of fields may have several lines
std::optional<ZrString> writtenIn(const ZrDbMLeader& leader);
Zorv::ErrorStatus writeNote(ZrDbMLeader& leader, const ZrString& contents);

} // namespace zr
