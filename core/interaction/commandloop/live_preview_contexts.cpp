/*
 * Tells reactors, by the name of a context, of moments that concern previews. They register under
 * such a name, and raiseContext wraps the name, a document and a value into one notice that goes
 * from reactor to reactor until one answers anything but eOk. While statics are initialized, a
 * hook is also set that raises two contexts around the drawing of queued graphics, with the
 * display as the value.
 */
#include "commandloop/live_preview_contexts.h"

#include "commandloop/live_preview.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "variables/system_variables.h"

using Status = Zorv::ErrorStatus;

// Lets a ZrDisplay* travel in a ZrRxValue, as the notices around queued drawing need.
template <> ZrRxValueType* ZrRxValueType::Desc<ZrDisplay*>::make()
{
    return new ZrRxValueTypeOf<ZrDisplay*>(L"ZrDisplay*");
}

ZrEdLivePreviewContextParameter::ZrEdLivePreviewContextParameter(const ZrString& context,
                                                                 ZrApDocument* document, ZrRxValue value)
    : m_context(context), m_document(document), m_value(std::move(value))
{
}
ZrEdLivePreviewContextParameter::~ZrEdLivePreviewContextParameter() = default;

ZrEdLivePreview& ZrEdLivePreviewContextParameter::livePreview()
{
    constexpr bool manual = true;
    // Made at the first call and kept by the notice, so the reactors of one notice share one
    // preview object.
    if (!m_preview)
        m_preview = std::make_unique<ZrEdLivePreview>(nullptr, manual);
    return *m_preview;
}

ZrEdLivePreviewContextManager* zredLivePreviewContextManager()
{
    static auto* const manager = new ZrEdLivePreviewContextManager; // modules may leave late
    return manager;
}

Status ZrEdLivePreviewContextManager::addReactor(const ZrString& context,
                                                 ZrEdLivePreviewContextReactor* reactor)
{
    if (!reactor)
        return Zorv::eNull;
    // A name that is new gets its list here.
    return m_contexts[context].add(reactor) ? Zorv::eOk : Zorv::eReactorThere;
}

Status ZrEdLivePreviewContextManager::removeReactor(const ZrString& context,
                                                    ZrEdLivePreviewContextReactor* reactor)
{
    const auto found = m_contexts.find(context);
    if (found == m_contexts.end())
        return Zorv::eKeyNotFound;
    // An emptied list stays in the map, so removing a reactor twice gives eNoReactor the second
    // time, not eKeyNotFound.
    return !reactor ? Zorv::eNull : found->second.remove(reactor) ? Zorv::eOk : Zorv::eNoReactor;
}

Status ZrEdLivePreviewContextManager::raiseContext(const ZrString& context, ZrApDocument* document,
                                                   const ZrRxValue& value)
{
    const auto found = m_contexts.find(context);
    if (found == m_contexts.end() || found->second.isEmpty() || getSysVarInt(L"PROPERTYPREVIEW") != 1)
        return Zorv::eOk;
    if (!document)
        document = currentDocument();
    ZrEdLivePreviewContextParameter notice(context, document, value);
    Status answer = Zorv::eOk;
    // A reactor may register under a new name meanwhile: inserting into a std::map leaves found
    // valid.
    found->second.notifyUntil([&](ZrEdLivePreviewContextReactor* reactor) {
        answer = reactor->onContextUpdate(notice);
        return answer != Zorv::eOk;
    });
    return answer;
}

// The answer is dropped here, so a reactor can't hold back the drawing.
[[maybe_unused]] static const bool tellsOfDrawing = aroundQueuedGraphics([](ZrDisplay* display, bool begins) {
    zredLivePreviewContextManager()->raiseContext(begins ? LivePreviewContext::BeforeQueuedRegen
                                                         : LivePreviewContext::AfterQueuedRegen,
                                                  nullptr, display);
});
