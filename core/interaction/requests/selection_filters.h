// Applications that watch or change what the user selects.
#pragma once

#include "database/ZrDbFullSubentPath.h"
#include "requests/ZrEdInputPointManager.h"

class ZrEdSelectionSetService;
class ZrEdSubSelectFilterService;

// Roles of a selection filter.
namespace SelectionFilterRole
{
inline constexpr int AddAndRemove = 0x1;
inline constexpr int End = 0x2;
inline constexpr int Rollover = 0x4;
inline constexpr int Preview = 0x8;
inline constexpr int All = 0xF;
} // namespace SelectionFilterRole

class ZrEdSSGetFilter : public ZrEdInputContextReactor
{
public:
    using Ids = ZrArray<ZrDbObjectId>;
    using Indexes = ZrArray<int>;
    using Paths = ZrArray<ZrDbFullSubentPath>;
    using ZrEdInputContextReactor::endEntsel;
    using ZrEdInputContextReactor::endSSGet;

    ~ZrEdSSGetFilter() override; // leaves all managers
    virtual void ssgetAddFilter(int, ZrEdSelectionSetService&, const Ids&, const Ids&) {}
    virtual void ssgetRemoveFilter(int, ZrEdSelectionSetService&, const Ids&, const Ids&, Indexes&,
                                   ZrArray<Indexes>&)
    {
    }
    virtual void ssgetAddFailed(int, int, ZrEdSelectionSetService&, const Ids&, resbuf*) {}
    virtual void ssgetRemoveFailed(int, int, ZrEdSelectionSetService&, const Ids&, resbuf*, Indexes&,
                                   ZrArray<Indexes>&)
    {
    }
    virtual void endSSGet(Status, int, ZrEdSelectionSetService&, const Ids&) {}
    virtual void endEntsel(Status, const ZrDbObjectId&, const ZrGePoint3d&, ZrEdSelectionSetService&) {}
    virtual void endNEntsel(Status, const ZrDbObjectId&, const ZrGePoint3d&, const ZrGeMatrix3d&, resbuf*&,
                            ZrEdSelectionSetService&)
    {
    }
    virtual void beginSSGetCustomKeywordCallback(Text) {}
    virtual void endSSGetCustomKeywordCallback(Text) {}
    virtual void ssgetRolloverFilter(const ZrDbFullSubentPath&, ZrDbFullSubentPath&) {}
    virtual void ssgetRolloverFilter(const ZrDbFullSubentPath&, Paths&) {}
    virtual void ssgetPreviewFilter(const Paths&, Paths&) {}
};

using RxClasses = ZrArray<ZrRxClass*>;

// Decides which parts of the entities of its classes the user selects.
class ZrEdSSGetSubSelectFilter : public ZrEdInputContextReactor
{
public:
    using Paths = ZrArray<ZrDbFullSubentPath>;

    ~ZrEdSSGetSubSelectFilter() override; // leaves all managers
    virtual void subSelectClassList(RxClasses&) {}

    // The parts of one type that are drawn with a marker; usually those that the entity itself names.
    // `selected` are parts of it that are selected already.
    virtual Zorv::ErrorStatus getSubentPathsAtGsMarker(const ZrDbEntity& entity, bool adds,
                                                       const Paths& selected, ZrDb::SubentType type,
                                                       long long marker, const ZrGePoint3d& pick,
                                                       const ZrGeMatrix3d& view, Paths& paths);
    // Hears what an answer adds or takes away, besides what is selected, and may change both.
    virtual void ssgetAddFilter(int, ZrEdSubSelectFilterService&, const ZrDbObjectId&, const Paths&,
                                const Paths&)
    {
    }
    virtual void ssgetRemoveFilter(int, ZrEdSubSelectFilterService&, const ZrDbObjectId&, const Paths&,
                                   const Paths&)
    {
    }
};

// Where the user points at parts, in world coordinates.
struct SubSelectPick {
    ZrGePoint3d from, to;         // the same for a click, else corners of a window
    ZrGeVector3d viewDir, xDir;   // into the drawing, and to the right on the screen
    double width = 0, height = 0; // of the pick box or the window
    const ZrGiViewport* viewport = nullptr;
};

// Lets the user select parts of the entities of its classes in a way of its own, such as the cells of a
// table.
class ZrEdSubSelectFilter
{
public:
    using Paths = ZrArray<ZrDbFullSubentPath>;
    enum class Answer { Nothing, Added, Only, Cancelled }; // Only: no other object stays selected
    struct How {
        bool adds = false;          // to the parts that are selected
        bool isPickedFirst = false; // no command runs
        bool takesAll = false;      // also those behind others
    };

    virtual ~ZrEdSubSelectFilter(); // leaves all managers
    virtual void subSelectClassList(RxClasses&) {}

    virtual bool selectEntity(const SubSelectPick&, int, ZrDbEntity&) { return false; } // is a part there?
    virtual Answer subSelectEntity(const SubSelectPick&, const How&, ZrDbEntity&, Paths&)
    {
        return Answer::Nothing;
    }
    virtual bool reSubSelectEntity(ZrDbEntity&, Paths&) { return false; } // it has changed
    virtual bool isSubSelected(const ZrDbEntity&) { return false; }
    // True: parts were selected, and aren't any more.
    virtual bool cancelSubSelect(ZrDbEntity&) { return false; }
    virtual bool cancelAllSubSelect() { return false; }
    virtual bool onKey(unsigned, unsigned, unsigned, unsigned) { return false; } // true: the key was for it
};

class ZrEdSSMessageHandler
{
public:
    virtual ~ZrEdSSMessageHandler() = default;
    virtual void resetMessages() = 0;
    virtual void printMessages() = 0;
};

Zorv::ErrorStatus addSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetFilter* filter,
                                                    int roles);
Zorv::ErrorStatus removeSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetFilter* filter);
Zorv::ErrorStatus addSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetSubSelectFilter* filter);
Zorv::ErrorStatus removeSSgetFilterInputContextReactor(ZrApDocument* document,
                                                       ZrEdSSGetSubSelectFilter* filter);
Zorv::ErrorStatus setAllowDuplicateSelection(ZrApDocument* document, bool allow);
bool duplicateSelectionsAllowed(ZrApDocument* document);
Zorv::ErrorStatus zredEnableSpacePicking(ZrApDocument* document);
Zorv::ErrorStatus zredDisableSpacePicking(ZrApDocument* document);
Zorv::ErrorStatus zredAddSSMessageHandler(ZrApDocument* document, ZrEdSSMessageHandler* handler);
Zorv::ErrorStatus zredRemoveSSMessageHandler(ZrApDocument* document, ZrEdSSMessageHandler* handler);
