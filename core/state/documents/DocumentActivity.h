// What goes on in a document: who answers what commands ask, and what is in progress. Those who begin and end
// something write it here, and everybody may ask.
#pragma once

class ZrDocGlobals;

struct DocumentActivity {
    int commandDepth = 0;        // commands that run, one inside the other
    bool ownCommandRuns = false; // one of them is no module's, and still works on its objects
    bool picksByWindow = false;  // at the prompt: the next command may take what lies in it
    bool zoomsByWheel = false;   // until a moment after its last step

    bool menuAnswers = false; // its macro has more to read
    bool scriptAnswers = false;
    bool programAnswers = false;

    bool isAutomatic() const { return scriptAnswers || programAnswers; } // nobody looks on
    bool userAnswers() const { return !menuAnswers && !isAutomatic(); }
};

const DocumentActivity& activity(); // of the current document; without one nobody answers
bool isScripted(); // the next answer is written already: asked again, it would stand for another question
DocumentActivity& activityOf(ZrDocGlobals& document);

bool isDragged(); // something follows the pointer
