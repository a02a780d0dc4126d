// The dialog of HATCH without its window: the lists for its boxes, checks of what is typed, and what its
// buttons do. A host that has such a dialog makes one each time it opens it.
#pragma once

#include <functional>
#include <vector>

#include "hatch/hatch_settings.h"

class HatchRun;

// What the controls of the dialog hold.
struct hatchData {
    fbhpdata pattern;
    fbgpdata gradient;
    bool isGradient = false;
    bool associative = true;
    bool retainBoundaries = false;
    bool annotative = false;
    bool createSeparate = false;
    bool inheritOrigin = false;
    bool usesBoundarySet = false; // else whatever can be seen bounds areas
    short originMode = 0;
    int drawOrder = 0;
    int transparency = 92;
    ZrString layer{L"."}; // the current one
};

// The window. What it doesn't mind it needn't answer.
class IHatchDlgHost
{
public:
    virtual ~IHatchDlgHost() = default;
    virtual void hideDialog() {} // while the user works in the drawing
    virtual void showDialog() {}
    virtual void refreshControls() {}
    virtual bool commitControls() { return true; } // false: one holds something wrong
    virtual void getHatchData(hatchData& data) = 0;
    virtual bool canConfirm() { return true; }
    virtual void closeDialog() {}
    virtual void cancelDialog() {}
};

class ZrBHatchManager
{
public:
    using Strings = std::vector<ZrString>;

    explicit ZrBHatchManager(HatchRun& run);
    void SetHatchDialogHost(IHatchDlgHost* host) { m_host = host; }
    hatchData GetHatchData() const; // what the controls show at first
    bool isOfOldHatch() const;      // that was in the drawing before

    // Lists for boxes. Those that answer a number say which entry holds now.
    int GetAngleStrings(Strings& angles, bool ofGradient) const;
    int GetScaleStrings(Strings& scales) const;
    int GetPatternNames(Strings& names) const;
    void GetLayerNames(Strings& names) const; // the first one stands for the current layer
    static void GetISOPenWidthStrings(Strings& widths);

    // What was typed, in the drawing's units.
    static bool validateNumeric(const ZrString& text);
    static bool validateAngle(const ZrString& text);
    static bool validateScale(const ZrString& text);
    static bool validateGapTol(const ZrString& text);
    static void SetHpGapTol(double gap);

    // Buttons that send the user into the drawing. False: he has cancelled, and the dialog is closed.
    bool OnPickPoints();
    bool OnSelectObjects();
    bool OnRemoveIslands();
    bool OnSelectNewBoundary();
    bool OnViewSelection();    // until a click or Enter
    bool OnRecreateBoundary(); // as objects round a hatch that has lost them
    bool OnInheritHatch();
    bool pickNewOriginPoint();
    bool OnPreview(); // Enter takes the hatch as it is seen; anything else leads back to the dialog

    void OnOk();
    void OnCancel();

private:
    bool readControls();                               // false: they aren't ready
    bool inDrawing(const std::function<bool()>& work); // false: cancelled

    HatchRun& m_run;
    const double m_gapBefore; // these hold while the dialog is open already
    const int m_wasSeparate, m_wasInheriting;
    IHatchDlgHost* m_host = nullptr;
};

// Hosts with a dialog. It gets HATCH, and HATCHEDIT of one hatch, while HPDLGMODE is 1.
class IZrApHostHatch
{
public:
    virtual ~IZrApHostHatch() = default;
    virtual void showHatchDialog(HatchRun& run) = 0;
};
class ZrApHostHatch
{
public:
    static IZrApHostHatch* host(); // null: there is none, or the user wants to type
    static void setHost(IZrApHostHatch* host);
};
