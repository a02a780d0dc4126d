// Named snapshots of a drawing's layers. They are kept in the drawing and can travel in files of their own.
#pragma once

#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

struct resbuf;

class ZrDbLayerStateManager
{
public:
    // What a state changes when it is restored; all is saved.
    enum LayerStateMask : int {
        kOn = 0x1,
        kFrozen = 0x2,
        kLocked = 0x4,
        kPlot = 0x8,
        kNewViewport = 0x10,
        kColor = 0x20,
        kLineType = 0x40,
        kLineWeight = 0x80,
        kPlotStyle = 0x100,
        kCurrentViewport = 0x200,
        kTransparency = 0x400,
        kAll = 0x7FF
    };

    static constexpr const wchar_t* prefixOfViews = L"ZORV_VIEWS_"; // of the hidden ones that views keep

    explicit ZrDbLayerStateManager(ZrDbDatabase* database) : m_database(database) {}

    bool hasLayerState(const wchar_t* name) const;
    bool isDependentLayerState(const wchar_t* name) const; // of a referenced drawing
    Zorv::ErrorStatus getLayerStateNames(ZrArray<ZrString>& names, bool includeHidden = true,
                                         bool includeDependent = true) const;
    Zorv::ErrorStatus getLayerStateMask(const wchar_t* name, LayerStateMask& mask) const;
    Zorv::ErrorStatus setLayerStateMask(const wchar_t* name, LayerStateMask mask);
    // With a viewport, also which layers are frozen there, and how they look there alone. eKeyExists
    Zorv::ErrorStatus saveLayerState(const wchar_t* name, LayerStateMask mask, ZrDbObjectId viewport = {});
    // eOk also when the drawing has new layers, which stay as they are. All is restored that can be;
    // warnings:
    //   eCurrentLayerKept  the current layer can't be frozen
    //   eMissingLinetype   a layer keeps its linetype
    //   eMissingLayers     some of the state's layers are gone
    // The layer that was current is so again. In a viewport, layers that the state hides are frozen, and
    // others thawed, there alone. Unseen are missing ones, or in a viewport those that it can't show, as the
    // whole drawing hides them.
    Zorv::ErrorStatus restoreLayerState(const wchar_t* name, ZrDbObjectId viewport = {},
                                        ZrArray<ZrString>* unseen = nullptr);
    // Of layers that are here, and that the drawing lacks.
    ZrArray<ZrString> missingLinetypes(const wchar_t* name) const;
    // Frozen layers and looks of that viewport alone through which the state was saved, if there was one.
    Zorv::ErrorStatus showAsSaved(const wchar_t* name, ZrDbObjectId viewport);
    Zorv::ErrorStatus renameLayerState(const wchar_t* name, const wchar_t* newName);
    Zorv::ErrorStatus deleteLayerState(const wchar_t* name);

    Zorv::ErrorStatus exportLayerState(const wchar_t* name, const wchar_t* file) const;
    Zorv::ErrorStatus importLayerState(const wchar_t* file, ZrString& name); // eKeyExists; eBadLayerStateFile
    // With its linetypes.
    Zorv::ErrorStatus importLayerStateFromDb(const wchar_t* name, ZrDbDatabase* source);

private:
    ZrDbObjectId states(bool make = false) const;
    Zorv::ErrorStatus read(const wchar_t* name, resbuf*& list) const;
    Zorv::ErrorStatus write(const wchar_t* name, const resbuf* list);

    ZrDbDatabase* m_database;
};
