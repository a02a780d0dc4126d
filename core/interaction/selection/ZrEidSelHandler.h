// The objects that an editing command works on.
//
//     ZrEidSelHandler selector;
//     if (selector.MakeEntitySelection() > 0)
//         for (const ent_id& entry : documentSelections()->previous)
//             …
#pragma once

#include "selected/SSet.h"
#include "selection/ZrEntitySelector.h"

class ZrEidSelHandler : public ZrEntitySelector
{
public:
    // The usual flags of commands that change whole objects.
    static constexpr int Editing =
        SelectionFlag::KeepsHighlight | SelectionFlag::InSpace | SelectionFlag::OffersParts;

    // How many objects were selected. Above 0 they are the document's selection, which "Previous" answers
    // from then on; else that stays as it was.
    int MakeEntitySelection(int flags = Editing, int rejectMask = RejectBit::ForEditing,
                            const ZrEntitySelectorPrompts& prompts = {},
                            ZrSelectionPreview* preview = nullptr);
};

// What the user selects for a command. It stays marked until the command ends.
class EditedObjects : public SSet
{
public:
    EditedObjects() = default;
    ~EditedObjects() { draw(false); }
    EditedObjects(const EditedObjects&) = delete;
    EditedObjects& operator=(const EditedObjects&) = delete;

    // SelectionFlag. False: nothing, or cancelled.
    bool select(const wchar_t* modeString = L"", int flags = 0);
};
