// Moments that matter to previews, by name: whoever shows or holds back something hears of them without
// knowing who tells. Programs may add moments of their own.
#pragma once

#include <map>
#include <memory>

#include "base/forward.h"
#include "base/listeners.h"
#include "runtime/status.h"
#include "runtime/ZrRxValue.h"

namespace LivePreviewContext
{
inline constexpr wchar_t Validate[] = L"Validate Preview"; // real work is about to begin
// Around the drawing of objects that have changed; the value is the ZrDisplay*.
inline constexpr wchar_t BeforeQueuedRegen[] = L"Before Queued Regen";
inline constexpr wchar_t AfterQueuedRegen[] = L"After Queued Regen";
inline constexpr wchar_t OnIdleUpdate[] = L"On Idle Update"; // queued actions that are due run now
} // namespace LivePreviewContext

// One notice.
class ZrEdLivePreviewContextParameter
{
public:
    ZrEdLivePreviewContextParameter(const ZrString& context, ZrApDocument* document, ZrRxValue value);
    ~ZrEdLivePreviewContextParameter();
    ZrEdLivePreviewContextParameter(const ZrEdLivePreviewContextParameter&) = delete;
    ZrEdLivePreviewContextParameter& operator=(const ZrEdLivePreviewContextParameter&) = delete;

    const ZrString& context() const { return m_context; }
    ZrApDocument* document() const { return m_document; }
    const ZrRxValue& value() const { return m_value; }
    ZrEdLivePreview& livePreview(); // of the current document, for as long as the notice lasts

private:
    const ZrString m_context;
    ZrApDocument* const m_document;
    const ZrRxValue m_value;
    std::unique_ptr<ZrEdLivePreview> m_preview;
};

class ZrEdLivePreviewContextReactor
{
public:
    virtual ~ZrEdLivePreviewContextReactor() = default;
    // Anything but eOk: those after it don't hear of it, and whoever told gets that answer.
    virtual Zorv::ErrorStatus onContextUpdate(ZrEdLivePreviewContextParameter& notice) = 0;
};

class ZrEdLivePreviewContextManager
{
public:
    using Status = Zorv::ErrorStatus;
    Status addReactor(const ZrString& context, ZrEdLivePreviewContextReactor* reactor); // not owned
    Status removeReactor(const ZrString& context, ZrEdLivePreviewContextReactor* reactor);
    // Only while PROPERTYPREVIEW is on. Null: the current document.
    Status raiseContext(const ZrString& context, ZrApDocument* document = nullptr,
                        const ZrRxValue& value = {});

private:
    std::map<ZrString, ListenerList<ZrEdLivePreviewContextReactor*>> m_contexts;
};
ZrEdLivePreviewContextManager* zredLivePreviewContextManager();

template <> ZrRxValueType* ZrRxValueType::Desc<ZrDisplay*>::make();
