// What panels show of the current drawing and change in it, by subject. Nothing is kept here: every answer is
// that of the moment. ZrDataItemHost hands them out.
//
// Changes outside of commands lock the drawing themselves, and one step of UNDO takes each back.
#pragma once

#include <vector>

#include "base/forward.h"
#include "database/ZrDbFullSubentPath.h"
#include "geometry/points.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/resbuf.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrDbViewTableRecord;
struct ZrGiToneOperatorParameters;

class ZrDataItemDocumentHost
{
public:
    int documentCount() const;
    ZrApDocument* mdiActiveDocument() const { return currentDocument(); }
    ZrApDocument* currentDocument() const; // null: none is open
    ZrApDocument* document(const ZrDbDatabase* database) const;
    ZrDbDatabase* database(const ZrApDocument* document) const; // null also for one that has been closed
    ZrDbDatabase* currentDocumentDatabase() const;
    bool isLivePreviewStarted(const ZrApDocument* document) const;
    bool isLivePreviewRecording(const ZrApDocument* document) const;
    ZrDbObjectId activeLongTransactionId(const ZrDbDatabase* database) const; // null: nothing is edited so
};

class ZrDataItemCommandHost
{
public:
    // Types a text. `keepPicked`: what is picked now stays picked.
    void executeCommand(const wchar_t* text, bool keepPicked, bool isMenuMacro, bool echo) const;
    int getVar(const wchar_t* name, resbuf* value) const;
    int setVar(const wchar_t* name, const resbuf* value) const;
    void prompt(const wchar_t* text) const;
    void sendModelessOperationStart(const wchar_t* context) const;
    void sendModelessOperationEnd(const wchar_t* context) const;
    const wchar_t* getLocalCmdName(const wchar_t* globalName) const; // null: there is no such command
};

class ZrDataItemVisualStyleHost
{
public:
    ZrDbObjectId getCurrentViewportVisualStyleId() const;
    std::vector<ZrDbObjectId> getVisualStyles(const ZrDbDatabase* database) const; // those with names
    bool isVisualStyleVisible(ZrDbObjectId style) const;                           // users see it in lists
    bool setCurrentViewportVisualStyleId(ZrDbObjectId style) const;
    bool isCurrentViewportVisualStyle2d() const;
    int getViewResolution() const; // percent, as VIEWRES has it
    Zorv::ErrorStatus setViewResolution(int percent) const;
};

class ZrDataItemRegenHost
{
public:
    void regenLayers(const ZrDbObjectIdArray& layers, int keepRegenPending) const;
    bool regenPending() const;
};

class ZrDataItemUcsHost
{
public:
    Zorv::ErrorStatus currentUCSInfo(ZrString& name, ZrDbObjectId& id) const; // null: it isn't a saved one
};

class ZrDataItemLayerHost
{
public:
    // Questions to ask before the current layer goes out of sight. The chosen button.
    int showCurrentLayerOffDialog() const;
    int showLayerCannotFreezeDialog() const;
    bool getInvertLayerFilterFlag() const;
    bool getApplyFilterToToolbarFlag() const;
};

class ZrDataItemPlotHost
{
public:
    // Names that objects can have. Drawings whose colours choose the style have none.
    ZrArray<ZrString> getPlotStyles(const ZrDbDatabase* database) const;
    bool isInPlotPreview() const;
    ZrString getCurrentActivePlotStyleTable() const;
    bool setCurrentActivePlotStyleTable(const ZrString& table) const;
    ZrString getCurrentAttachmentSpace() const;
    ZrString getPlotStyleTableType() const;             // in words
    ZrArray<ZrString> getListOfPlotStyleTables() const; // file names, the word for none first

    // The layout in use
    ZrDbObjectId getActiveLayoutId() const;
    bool setCurrentActiveLayout(const ZrString& name) const; // gives it that name
    ZrString getPlotSettingsNameOfActiveLayout() const;      // of its page setup
    bool setRasterDPIOfActiveLayout(short dpi) const;
    short getRasterDPIOfActiveLayout() const; // 0: there is no drawing
};

class ZrDataItemScaleListHost
{
public:
    std::vector<ZrString> getScaleList() const; // of the current drawing, as HIDEXREFSCALES wants it
};

class ZrDataItemFormatterHost
{
public:
    // Texts that stand for colours without a value of their own, then for those with a name.
    enum ColorTextItem : int { kNoColor, kByLayer, kByBlock, kRed, kWhite = kRed + 6 };

    ZrString getLineWeightText(ZrDb::LineWeight weight) const;
    ZrString getColorText(ColorTextItem item) const;
    ZrString getColorText(const ZrCmColor& colour) const;
};

class ZrDataItemSelectGroupHost
{
public:
    // Whether the entities are the first group of which all members are selected.
    bool entitiesAreGroup(const ZrDbObjectIdArray& selected, const ZrDbObjectIdArray& entities) const;
};

class ZrDataItemExternalReferenceHost
{
public:
    ZrCmColor XrefOverrideBackgroundColor() const;
};

// The camera of the current viewport. Views of locked viewports stay as they are.
class ZrDataItemViewportHost
{
public:
    enum class Camera { Target, Position };

    ZrDbObjectId activeViewportId() const;
    ZrDbObjectId currentViewportId() const; // null in model space
    bool compareToCurrentViewport(const ZrDbViewTableRecord* view) const;
    Zorv::ErrorStatus restoreCurrentView(ZrDbObjectId view) const;
    ZrCmColor viewportOverrideBackgroundColor() const;
    bool isViewportLocked() const; // also without a viewport
    bool isPaperSpace() const;     // the sheet itself, not a viewport on it

    ZrGePoint3d getCurrentLocation(Camera end) const; // world
    // The other end stays, and so does what is seen of the drawing there. False: it can't be.
    bool updateView(const ZrGePoint3d& point, Camera end) const;
    double getLensLength() const;            // millimetres; 0: there is no viewport
    bool setLensLength(double length) const; // the eye stays: a longer lens shows less

    Zorv::ErrorStatus toneOperatorParameters(ZrGiToneOperatorParameters& tone) const;
    Zorv::ErrorStatus setToneOperatorParameters(const ZrGiToneOperatorParameters& tone) const;
};

class ZrDataItemSelectionHost
{
public:
    Zorv::ErrorStatus getPickfirstSelectionSet(ZrDbObjectIdArray& ids,
                                               ZrArray<ZrDbFullSubentPath>& paths) const;
    bool isInPickfirstMode() const; // objects are picked, and commands may take them

    struct Removed {
        int total = 0; // of the selection before
        ZrDbObjectIdArray locked;
        ZrDbObjectIdArray ofOtherClass; // these stay selected
    };
    // Takes objects on locked layers out of what is picked, unless some of another class are among them.
    // Null: any class will do.
    Removed removeNonEditableObjects(bool showDialog, const ZrRxClass* wanted = nullptr,
                                     const ZrString& className = {}) const;
    // The same in any selection set. False: it isn't one.
    bool removeNonEditableObjects(const zds_name& set, Removed& removed, const ZrRxClass* wanted = nullptr,
                                  const ZrString& className = {}) const;

    static ZrString getClassName(const ZrRxObject* object); // its property "ClassName"; empty without one
};
