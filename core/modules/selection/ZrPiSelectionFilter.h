// What users answer at selection prompts, with a text that repeats it there: for recorders of macros.
//
//     struct Recorder : ZrPiSelectionFilter {
//         void selectOperation(const ZrPiSelectionEvent& event) override { macro += event.selectString(); }
//     } recorder;
//     addSSgetFilterInputContextReactor(document, &recorder, SelectionFilterRole::AddAndRemove);
#pragma once

#include <vector>

#include "requests/selection_filters.h"
#include "runtime/ZrString.h"

struct ZrPiSelectionEvent {
    ZrString eventName;              // "Window", "Last" …, "Pick" for a click
    ZrString name;                   // of a group
    std::vector<ZrGePoint3d> points; // in the world
    bool adds = true;                // false: lets go
    bool isSubEntitySelection = false;

    ZrString selectString() const; // in words that all languages know, as it can be typed
};

class ZrPiSelectionFilter : public ZrEdSSGetFilter
{
public:
    virtual void selectOperation(const ZrPiSelectionEvent& event) = 0; // also where nothing was found

private:
    using Rows = ZrArray<Indexes>;
    void ssgetAddFilter(int flags, ZrEdSelectionSetService& service, const Ids&, const Ids&) override;
    void ssgetRemoveFilter(int flags, ZrEdSelectionSetService& service, const Ids&, const Ids&, Indexes&,
                           Rows&) override;
    void ssgetAddFailed(int flags, int, ZrEdSelectionSetService& service, const Ids&, resbuf*) override;
    void ssgetRemoveFailed(int flags, int, ZrEdSelectionSetService& service, const Ids&, resbuf*, Indexes&,
                           Rows&) override;
    void tell(int flags, const ZrEdSelectionSetService& service, bool adds);
};
