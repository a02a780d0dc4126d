// How multilines look: lines beside a path, what lies between them, and how they end. Styles stand in the
// drawing's dictionary of them, under their names.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbObject.h"
#include "gi/colour.h"
#include "runtime/ZrString.h"

class AFILE;
class ZrDbDatabase;

class ZrDbMlineStyle : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbMlineStyle)

public:
    static constexpr std::size_t longestName = 31;
    static constexpr std::size_t mostElements = 16;

    struct Element {
        double offset = 0;                                          // to the left of the path
        ZrCmColor color = ZrCmColor::fromIndex(ZrCm::indexByLayer); // by layer: that of the multiline
        ZrDbObjectId linetype{};                                    // null: that of the multiline
    };
    enum Ends : int { Open = 0, Straight = 1, Round = 2 };
    struct Look {
        ZrString description;
        std::vector<Element> elements; // the leftmost first
        bool isFilled = false;
        ZrCmColor fill = ZrCmColor::fromIndex(ZrCm::indexByLayer);
        bool showsJoints = false; // a line across at each vertex
        Ends start = Open, end = Open;
    };

    ZrDbMlineStyle(); // without a name and without lines
    const ZrString& name() const;
    Zorv::ErrorStatus setName(const wchar_t* name); // cut to the longest that is possible
    const Look& look() const;
    Zorv::ErrorStatus setLook(Look look);
    Zorv::ErrorStatus initMlineStyle() { return setLook({}); }
    Zorv::ErrorStatus set(const ZrDbMlineStyle& other, bool withName);
};

ZrDbObjectId mlStyleNamed(const ZrDbDatabase& drawing, const wchar_t* name); // null: there is none
ZrDbObjectId postMlStyleToDb(ZrDbDatabase& drawing, std::unique_ptr<ZrDbMlineStyle> style); // null: refused
ZrDbObjectId createDefaultMlineTable(ZrDbDatabase& drawing); // "Standard", two lines one unit apart
bool isMlStyleReferenced(const ZrDbDatabase& drawing, const wchar_t* name); // by a multiline

// Files of styles hold one record after the other. Both work at the file's position; linetypes that the
// drawing lacks become those of the multiline.
enum class MlStyleRecord { Read = 40, AtEnd = 41, Damaged = 42 };
MlStyleRecord readMlStyle(AFILE& file, ZrDbMlineStyle& style, const ZrDbDatabase& drawing);
bool writeMlStyle(AFILE& file, const ZrDbMlineStyle& style);
