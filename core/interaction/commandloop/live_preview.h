// A change of the drawing that is really made, shown, and taken back. The history of UNDO and REDO never
// hears of it. One preview runs in a document at a time; it ends before a command begins.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrEdLivePreviewReactor
{
public:
    virtual ~ZrEdLivePreviewReactor() = default;
    virtual Zorv::ErrorStatus onPreviewWillStart(const ZrApDocument*) { return Zorv::eOk; } // else none does
    virtual void onPreviewStarted(const ZrApDocument*) {}
    virtual void onPreviewWillEnd(const ZrApDocument*) {}
    virtual void onPreviewEnded(const ZrApDocument*) {}
    virtual Zorv::ErrorStatus onRecordingWillStart(const ZrApDocument*) { return Zorv::eOk; }
    virtual void onRecordingStarted(const ZrApDocument*) {}
    virtual void onRecordingWillEnd(const ZrApDocument*) {}
    virtual void onRecordingEnded(const ZrApDocument*) {}
};
Zorv::ErrorStatus zredAddLivePreviewReactor(ZrEdLivePreviewReactor* reactor);
Zorv::ErrorStatus zredRemoveLivePreviewReactor(ZrEdLivePreviewReactor* reactor);

// While it lives, changes belong to the preview. They stay to be seen until that ends.
class ZrEdLivePreview
{
public:
    using Action = std::function<Zorv::ErrorStatus()>;

    explicit ZrEdLivePreview(ZrApDocument* document = nullptr, bool manual = false); // null: the current one
    ~ZrEdLivePreview();
    ZrEdLivePreview(const ZrEdLivePreview&) = delete;
    ZrEdLivePreview& operator=(const ZrEdLivePreview&) = delete;

    // A manual one records between these.
    Zorv::ErrorStatus startRecording();
    Zorv::ErrorStatus endRecording();
    Zorv::ErrorStatus openStatus() const { return m_status; } // of what was done last

    // When the program is idle after so many milliseconds; none: PREVIEWDELAY.
    Zorv::ErrorStatus queueAction(Action action, std::optional<int> delay = {});
    Zorv::ErrorStatus queueCommand(const ZrString& text, std::optional<int> delay = {});
    Zorv::ErrorStatus endPreview(std::optional<int> delay = {}); // what waits is forgotten
    Zorv::ErrorStatus abortAll();

private:
    ZrApDocument* const m_document;
    const bool m_isManual;
    Zorv::ErrorStatus m_status;
};

void endLivePreview(); // of the current document, at once: real work begins

// Of the current document where none is named.
bool zredIsLivePreviewStarted();
bool zredIsLivePreviewStarted(const ZrApDocument* document);
bool zredIsLivePreviewRecording();
bool zredIsLivePreviewRecording(const ZrApDocument* document);
bool zredIsLivePreviewEnabled(const ZrApDocument* document);
void zredSetLivePreviewEnabled(ZrApDocument* document, bool enabled);
