// Dialogs around opening and saving drawings.
#pragma once

#include "geometry/points.h"
#include "requests/host_dialogs.h"
#include "runtime/forward.h"
#include "runtime/ZrArray.h"

ZR_HOST_DIALOG(ZrApHostDialogPartialOpen)
ZR_HOST_DIALOG(ZrApHostDialogPartialLoad)
ZR_HOST_DIALOG(ZrApHostDialogDwgInitialView)
ZR_HOST_DIALOG(ZrApHostDialogMissingLanguages)
ZR_HOST_DIALOG(ZrApHostDialogTemplateDesc)
ZR_HOST_DIALOG(ZrApHostDialogLayoutFromTemplate)

// Which entities of a drawing are read: all three objects are the caller's.
class ZrApPartialOpenDialogParamsBase : public ZrApHostDialogParams
{
public:
    enum SpatialFilter : int { kNone = 0 };

    // The pointers are kept as they come and this class frees none of them, so the database, the
    // filter and the id must outlive the request.
    ZrApPartialOpenDialogParamsBase(ZrDbDatabase* database, ZrDbLayerFilter* layers, ZrDbObjectId* view)
        : m_database(database), m_layers(layers), m_view(view)
    {
    }
    // Const covers the request alone: through these three pointers a dialog can change the
    // caller's own objects.
    ZrDbDatabase* database() const { return m_database; }
    ZrDbLayerFilter* layerFilter() const { return m_layers; }
    ZrDbObjectId* viewId() const { return m_view; }

private:
    ZrDbDatabase* m_database;
    ZrDbLayerFilter* m_layers;
    ZrDbObjectId* m_view;
    ZR_DIALOG_VALUE(bool, loadAllLayers, setLoadAllLayers, false)
    ZR_DIALOG_VALUE(SpatialFilter, spatialFilter, setSpatialFilter, kNone)
};

// Opening adds two choices to the shared ones which the request for loading doesn't have.
class ZrApPartialOpenDialogParams : public ZrApPartialOpenDialogParamsBase
{
public:
    using ZrApPartialOpenDialogParamsBase::ZrApPartialOpenDialogParamsBase;
    ZR_DIALOG_VALUE(bool, unloadXrefs, setUnloadXrefs, false)
    ZR_DIALOG_VALUE(bool, useSpatialIndex, setUseSpatialIndex, false)
};

// Adds a window to the shared choices. It is held apart from the spatial filter, so setting the
// corners leaves that filter as it was.
class ZrApPartialLoadDialogParams : public ZrApPartialOpenDialogParamsBase
{
public:
    using ZrApPartialOpenDialogParamsBase::ZrApPartialOpenDialogParamsBase;
    void getWindowFilterExtents(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight) const
    {
        lowerLeft = m_lowerLeft;
        upperRight = m_upperRight;
    }
    // The corners aren't sorted: (5,5) and (0,0) come back from getWindowFilterExtents in that
    // same order.
    void setWindowFilterExtents(const ZrGePoint2d& lowerLeft, const ZrGePoint2d& upperRight)
    {
        m_lowerLeft = lowerLeft;
        m_upperRight = upperRight;
    }

private:
    ZrGePoint2d m_lowerLeft, m_upperRight;
};

// The list starts empty while the index starts at 0, so compare the index with the length of the
// list before using it.
class ZrApDwgInitialViewDialogParams : public ZrApHostDialogParams
{
    // From 0, the place among these names.
    ZR_DIALOG_VALUE(ZrArray<ZrString>, viewNames, setViewNames, {})
    ZR_DIALOG_VALUE(int, initialViewIndex, setInitialViewIndex, 0)
};

class ZrApMissingLanguagesDialogParams : public ZrApHostDialogParams
{
public:
    // The vote starts as kOpen, so a dialog that sets nothing leaves it in favour of opening.
    enum OpenFileVoteFlag : int { kDontOpen = 0, kOpen = 1 };
    ZR_DIALOG_VALUE(OpenFileVoteFlag, getOpeningFileFlag, setOpeningFileFlag, kOpen)
};

class ZrApTemplateDescDialogParams : public ZrApHostDialogParams
{
public:
    // The window is fixed for the life of the request, as there is no setter.
    explicit ZrApTemplateDescDialogParams(void* window) : m_window(window) {}
    void* getWnd() const { return m_window; }

private:
    void* m_window;
    ZR_DIALOG_VALUE(ZrString, getTemplateDesc, setTemplateDesc, {})
    ZR_DIALOG_VALUE(int, getMeasure, setMeasure, 0)
    ZR_DIALOG_VALUE(int, getMeasureDefault, setMeasureDefault, 0)
};

class ZrApLayoutFromTemplateDialogParams : public ZrApHostDialogParams
{
public:
    // Both lists are handed out by reference and filled in place, so such a reference must not
    // outlive this object.
    ZrArray<ZrString>& importList() { return m_found; }
    ZrArray<ZrString>& layoutsToInsert() { return m_chosen; }

private:
    ZrArray<ZrString> m_found, m_chosen;
};
