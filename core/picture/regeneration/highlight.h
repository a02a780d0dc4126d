// Shows objects as selected, previewed, or being edited.
#pragma once

#include <vector>

#include "base/forward.h"
#include "database/ZrDbFullSubentPath.h"
#include "gi/codes.h"

extern short gHighlightMode; // 0: nothing is highlighted for now

// `quick`: of many objects in a row.
void enthilit(ZrDbStub* entity, bool quick = false);
void entdehilit(ZrDbStub* entity);
void rementhilit(ZrDbStub* entity, bool quick);
void mentdehilit(ZrDbStub* entity);
void highlightObjects(const std::vector<ZrDbStub*>& objects, bool highlighted); // the same for many
bool isAnythingHighlighted();

// What entities ask for themselves, by ZrGiHighlightStyle; none takes it back.
void highlightEntity(const ZrDbFullSubentPath& path, int style);

// Parts, or objects inside others: the path leads there from the outermost one. Markers name strokes of the
// last one; none: all of it.
void highlightPath(const ZrDbFullSubentPath& path, bool highlighted);
void menthilit_sub(int count, ZrDbStub* const* path, int markerCount, const long long* markers,
                   ZrGiHighlightStyle style);
void mentdehilit_sub(int count, ZrDbStub* const* path, int markerCount, const long long* markers);

// An object or a part of it that stands out as under the pointer, until that is taken back.
class MarkedPath
{
public:
    explicit MarkedPath(ZrDbFullSubentPath path);
    void takeBack() const;
    const ZrDbFullSubentPath& path() const { return m_path; }

private:
    std::vector<ZrDbStub*> objects() const;

    ZrDbFullSubentPath m_path;
    ZrArray<long long> m_markers; // with which a part was drawn then; none: all of it
    bool m_isPale = false;
};

bool canTurnPale(); // an object in the current viewport; filled faces can't

// As long as it lives, whole objects turn pale in place of standing out: a command is about to erase them.
class PaleObjects
{
public:
    enum Which { UnderPointer, Selected, KindCount };

    explicit PaleObjects(Which which);
    ~PaleObjects();
    PaleObjects(const PaleObjects&) = delete;
    PaleObjects& operator=(const PaleObjects&) = delete;

private:
    const Which m_which;
};

// Looks that lie over the others until they are taken back: objects that a command is about to change.
namespace EntityLook
{
inline constexpr int Faded = 64;
inline constexpr int Coloured = 65; // as highlights are
} // namespace EntityLook
void addEntHighlightOverride(ZrDbStub* entity, int style);
void removeEntHighlightOverride(ZrDbStub* entity);
