// What a document has on higher floors: who watches its input, its command line, its view and the commands
// that run in it. They are made and ended with the document.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/ZrString.h"

class IZrRgTimerHost;
class ZrApView;
class ZrApViewImp;
class ZrEdImpInputPointManager;
class ZrEdInputPointManager;

class DocumentParts
{
public:
    virtual ~DocumentParts() = default;

    virtual ZrEdInputPointManager* inputPointManager() = 0;
    virtual ZrEdImpInputPointManager* inputPointManagerImp() = 0;

    virtual void makeCommandLine() = 0;
    virtual void showCommandLine() = 0; // in the window, in place of another document's
    virtual void endCommandLine() = 0;
    virtual ZrApCommandLineEditor* commandLine() const = 0;

    virtual std::shared_ptr<ZrViewport> makeSheet() = 0; // the viewport of a layout's sheet
    virtual IZrRgTimerHost* makeView() = 0;
    virtual void endView() = 0;
    virtual ZrApView* view() const = 0; // null before and after
    virtual ZrApViewImp* viewImp() const = 0;

    virtual CCmdThroat* throat() const = 0; // null: no commands can run
    virtual CCmdThroat* makeThroat() = 0;
    virtual void endThroat() = 0;
    virtual bool isQuiescent(bool forTransparentCommand) const = 0;
    virtual bool isCommandInputInactive() const = 0;
    virtual ZrString runningCommand() const = 0;
    virtual bool pansOrZooms() const = 0; // the running command
};

// Filled in by the floor that has them.
extern std::unique_ptr<DocumentParts> (*makeDocumentParts)(ZrApDocImpDocument& document);
