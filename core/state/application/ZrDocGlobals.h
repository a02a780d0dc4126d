// The working state of one open drawing. While the drawing is current, the state that old code reads directly
// (base/old_globals.h) stands in those variables; the accessors here know where to look.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/forward.h"
#include "database/ZrDbGlobals.h"
#include "runtime/status.h"
#include "runtime/ZrMemLocker.h"
#include "runtime/ZrString.h"

class ZrCmColor;

namespace zr
{
// A place in the table of parts of every document; each type of part has one.
inline constexpr std::size_t mostDocumentParts = 512;
std::size_t newDocumentPart();
template <class T> inline const std::size_t documentPart = newDocumentPart();
} // namespace zr

// Who answers prompts; what ZrDocGlobals::programInput tells.
namespace ProgramInput
{
inline constexpr int None = 0;
inline constexpr int Supplies = 1;
inline constexpr int Suspended = 2; // the user answers one prompt of a program
} // namespace ProgramInput

class ZrDocGlobals : public ZrDbGlobals
{
public:
    // Without a document: a default set, used without a drawing. The sheet is the first of its viewports.
    explicit ZrDocGlobals(ZrApDocImpDocument* document, std::shared_ptr<ZrViewport> sheet = nullptr);
    ~ZrDocGlobals() override;
    ZrDocGlobals(const ZrDocGlobals&) = delete;
    ZrDocGlobals& operator=(const ZrDocGlobals&) = delete;

    ZrApDocImpDocument* document() const;
    ZrRegenGlobals* regenGlobals();
    bool isCurrent() const;

    // What a subsystem remembers for each drawing: a plain type of its own, made on first request. It ends
    // with the document, the last made first. One that takes these globals may be asked for while another
    // document is the current one.
    template <class T> T& part()
    {
        const std::size_t place = zr::documentPart<T>;
        void* const known = m_parts[place];
        return known ? *static_cast<T*>(known) : makePart<T>(place);
    }

    // The document switch. A failure has changed nothing.
    Zorv::ErrorStatus toGlobals();
    Zorv::ErrorStatus fromGlobals();
    static void InitContextSwitchedDocGlobals(); // the values without a document

    // Settings, with the bits of SetVariable (document_variables.h): 0 sets silently.
#define ZR_VALUE(name, getter, setter, type)                                                                 \
    type getter() const;                                                                                     \
    Zorv::ErrorStatus setter(type value, short flags);
#define ZR_TEXT(name, getter, setter)                                                                        \
    const ZrString& getter() const;                                                                          \
    Zorv::ErrorStatus setter(const wchar_t* text, short flags);
#include "application/document_variables.inc"
#undef ZR_VALUE
#undef ZR_TEXT
    Zorv::ErrorStatus SetCurrentLongTransaction(ZrDbObjectId id); // undo and notices
    void setSysvarOverruleActive(int flag, bool active);          // flags 0 to 7
    bool sysvarOverruleActive(int flag) const;
    void sysVarWillChange(const wchar_t* name);
    void sysVarChanged(const wchar_t* name, bool success);
    void pushDbmod();
    Zorv::ErrorStatus popDbmod(); // eEmptyStack

    // State that is switched.
    double GetIntersectionX() const;
    void SetIntersectionX(double x);
    void SetIntersectionY(double y);
    short GetIsDragging() const;
    void SetIsDragging(short state);
    signed char GetDragReturn() const;
    ZrDbStub* GetCurrentEntityAddress() const;
    void SetCurrentEntityAddress(ZrDbStub* entity);
    short GetRegenInterrupt() const;
    ZrViewport* GetViewportWindowList() const;
    void SetViewportWindowList(ZrViewport* list);
    ZrViewport* GetViewportWindowDataPtr() const;
    ZrViewport* currentViewport() const;
    void SetCurrentViewportWorker(ZrViewport* viewport);

    // Commands. See CMDACTIVE for how these combine.
    short commandInProgress() const; // 1 command, 2 transparent command, 0x80 input is held
    void setCommandInProgress(short level);
    int programInput() const; // not 0: a program drives the command
    void setProgramInput(int state);
    const ZrString& GetMenuCommand() const;
    void SetMenuCommand(const wchar_t* command);

    // Where the drawing came from and goes.
    const ZrString& associatedUrl() const;
    void setAssociatedUrl(const wchar_t* url);
    const ZrString& commandUrl() const;
    void setCommandUrl(const wchar_t* url);
    bool savedToAssociatedUrl() const;
    void setSavedToAssociatedUrl(bool saved);
    const ZrString& saveFileName() const;
    void setSaveFileName(const wchar_t* name);
    long long lastAutoSave() const; // by zr::clockNow
    void ResetLastAutoSaveMSecs();
    void resetForNextDrawing();
    void clearDefaultNames();

    bool messagesAreDisplayed() const;
    void enableMessageDisplay(bool enable);
    bool GetSelectionRejectWarning() const;
    void SetSelectionRejectWarning(bool warn);

private:
    struct State;
    // Outside of the state, because each key asks for hundreds, and drawing at every object; they end after
    // it, because the end of the state may ask too.
    void* m_parts[zr::mostDocumentParts] = {};
    std::vector<std::pair<std::size_t, std::shared_ptr<void>>> m_partsInOrder; // as they were made
    std::unique_ptr<State> m;

    // Never inlined: every look at a part would make room for it.
    template <class T> [[gnu::noinline]] T& makePart(std::size_t place)
    {
        if constexpr (std::is_constructible_v<T, ZrDocGlobals&>)
            keepPart(place, std::make_shared<T>(*this));
        else
            keepPart(place, std::make_shared<T>());
        return *static_cast<T*>(m_parts[place]);
    }
    void keepPart(std::size_t place, std::shared_ptr<void> part);
};

extern ZrMemLocker::Ptr<ZrDocGlobals*> gpDocGlobals;

inline ZrDocGlobals* GetDocGlobals() // null without a document: every caller tests it
{
    return gpDocGlobals;
}
bool IsDocGlobalsNull();
void SetDocGlobals(ZrDocGlobals* globals); // only the document switch calls it
