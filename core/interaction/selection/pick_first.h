// Objects that the user picks while no command runs. They stay marked until a command takes them, or leaves
// them as its earlier selection.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class PickedFirst
{
public:
    SSet objects() const; // as filters let commands have them
    bool areShown() const;

    void show(); // marks them
    void hide(); // a command takes them: they stay, unmarked
    void mark(); // once more: they were drawn anew

    bool pick(const upacket& packet); // at the pointer; false: a text was typed instead, which stands in tbfr
    void replace(const SSet& objects);
    void replaceAndTell(const SSet& objects); // whoever follows the editor
    void clear();
    void cancel(); // Escape at the prompt
    void letGo();  // a command doesn't take them: they become its earlier selection
    void forget(ZrDbObjectId object);
    void cull(const SSet& gone); // goes on without these
    void tellChanged();          // by somebody else
    void forgetErased();
};
PickedFirst pickedFirst(); // of the current document

void tellPickedChanged(); // to whoever listens to the editor
bool hasPickedFirst();    // that a command may take
SSet pickedForPrograms(); // filters hear of it as of a prompt, and may change what the program gets
