// Applications that watch or change what the user selects.
#pragma once

#include "input/ZrEdInputPointManager.h"

class ZrDbFullSubentPath;
class ZrEdSelectionSetService;

// Roles of a selection filter.
namespace SelectionFilterRole
{
// The roles are bits to be joined with |: AddAndRemove and Preview make 0x9.
inline constexpr int AddAndRemove = 0x1;
inline constexpr int End = 0x2;
inline constexpr int Rollover = 0x4;
inline constexpr int Preview = 0x8;
inline constexpr int All = 0xF;
} // namespace SelectionFilterRole

// The methods do nothing by default, so a derived class overrides just those it needs. The using
// lines keep the inherited endEntsel and endSSGet visible, which the overloads below would
// otherwise hide.
class ZrEdSSGetFilter : public ZrEdInputContextReactor
{
public:
    using Ids = ZrArray<ZrDbObjectId>;
    using Indexes = ZrArray<int>;
    using Paths = ZrArray<ZrDbFullSubentPath>;
    using ZrEdInputContextReactor::endEntsel;
    using ZrEdInputContextReactor::endSSGet;

    // Both lists are read-only, so a filter can act only through the service.
    virtual void ssgetAddFilter(int, ZrEdSelectionSetService&, const Ids&, const Ids&) {}
    // Here a filter can also answer through the last two parameters, by index, as the ids
    // themselves are const.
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
    // The list is a reference to a pointer, so an override can replace it as well as read it.
    virtual void endNEntsel(Status, const ZrDbObjectId&, const ZrGePoint3d&, const ZrGeMatrix3d&, resbuf*&,
                            ZrEdSelectionSetService&)
    {
    }
    virtual void beginSSGetCustomKeywordCallback(Text) {}
    virtual void endSSGetCustomKeywordCallback(Text) {}
    // The answer is one path here and an array in the overload below. A class that overrides just
    // one of them hides the other, unless it has a using line.
    virtual void ssgetRolloverFilter(const ZrDbFullSubentPath&, ZrDbFullSubentPath&) {}
    virtual void ssgetRolloverFilter(const ZrDbFullSubentPath&, Paths&) {}
    virtual void ssgetPreviewFilter(const Paths&, Paths&) {}
};

using RxClasses = ZrArray<ZrRxClass*>;

// Selects parts of the entities of its classes.
class ZrEdSSGetSubSelectFilter : public ZrEdInputContextReactor
{
public:
    ~ZrEdSSGetSubSelectFilter() override; // leaves all managers
    virtual void subSelectClassList(RxClasses&) {}
};

// Not a reactor, unlike the classes above. A filter that keeps parts selected has to override
// isSubSelected and both cancel methods together, so that they agree.
class ZrEdSubSelectFilter
{
public:
    virtual ~ZrEdSubSelectFilter() = default;
    virtual void subSelectClassList(RxClasses&) {}
    virtual void cancelSubSelect(const ZrDbObjectId&) {}
    virtual void cancelAllSubSelect() {}
    virtual bool isSubSelected(const ZrDbObjectId&) { return false; }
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
// This overload takes no roles. Neither filter class derives from the other, so the type of the
// pointer decides which overload is called; a pointer to their common base fits neither.
Zorv::ErrorStatus addSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetSubSelectFilter* filter);
Zorv::ErrorStatus removeSSgetFilterInputContextReactor(ZrApDocument* document,
                                                       ZrEdSSGetSubSelectFilter* filter);
Zorv::ErrorStatus setAllowDuplicateSelection(ZrApDocument* document, bool allow);
bool duplicateSelectionsAllowed(ZrApDocument* document);
Zorv::ErrorStatus zredEnableSpacePicking(ZrApDocument* document);
Zorv::ErrorStatus zredDisableSpacePicking(ZrApDocument* document);
Zorv::ErrorStatus zredAddSSMessageHandler(ZrApDocument* document, ZrEdSSMessageHandler* handler);
Zorv::ErrorStatus zredRemoveSSMessageHandler(ZrApDocument* document, ZrEdSSMessageHandler* handler);
