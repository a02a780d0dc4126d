/*
 * Builds filters for selecting objects, and runs a selection request with the texts, keywords and
 * options gathered beforehand. The request reports typed words through plain functions, while
 * programs listen with callback objects. These enter a list for their kind when they are made and
 * leave it when they end, and tell passes a text on to all that are still listed. getSelection
 * sets these functions for its own request only, and what the callbacks answer goes back as a
 * resbuf list.
 */
#include "application/messages.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "selection/message_names.h"
#include "selection/ZrEdPromptSelection.h"

// ZrEdSelectionFilter

ZrEdSelectionFilter::~ZrEdSelectionFilter()
{
    // The filter owns the whole chain, so a list taken from resultBuffer must not outlive it.
    if (m_first)
        zrutRelRb(m_first);
}

zds_u_val* ZrEdSelectionFilter::append(int code)
{
    // A code without a known kind adds nothing, and the addFilter functions then drop the value
    // silently.
    if (zrutValueKind(code) == ValueKind::None)
        return nullptr;
    // Items join at the tail, so the filter keeps the order of the calls. The first one also
    // becomes the head.
    resbuf* const item = zrutNewRb(code);
    (m_last ? m_last->next : m_first) = item;
    m_last = item;
    return &item->value;
}

void ZrEdSelectionFilter::addFilter(int code, int value)
{
    zds_u_val* const place = append(code);
    // Only codes of the long kind take the full value. For the others it must fit a short, from
    // -32768 to 32767.
    if (place && zrutValueKind(code) == ValueKind::Long)
        place->longValue = value;
    else if (place)
        place->shortValue = static_cast<short>(value);
}
void ZrEdSelectionFilter::addFilter(int code, double value)
{
    if (zds_u_val* const place = append(code))
        place->realValue = value;
}
void ZrEdSelectionFilter::addFilter(int code, const ZrString& value)
{
    // The item needs a string of its own, because it is released together with the chain.
    if (zds_u_val* const place = append(code))
        place->stringValue = strsave(value.c_str());
}
void ZrEdSelectionFilter::addFilter(int code, double x, double y, double z)
{
    if (zds_u_val* const place = append(code))
        std::ranges::copy(std::initializer_list<double>{x, y, z}, place->pointValue);
}
void ZrEdSelectionFilter::addFilter(int code, const zds_name& name)
{
    if (zds_u_val* const place = append(code))
        place->nameValue = name;
}

// What the user types

namespace
{

using Prompt = ZrEdPromptSelection;

// Each kind of callback gets its own static list, made at first use.
template <class Callback> std::vector<Callback*>& callbacks()
{
    static std::vector<Callback*> all;
    return all;
}

template <class Callback> resbuf* tell(const wchar_t* text)
{
    Prompt::InputCallbackArgs input(text);
    // The copy keeps the loop valid, and the look into the real list skips a callback that an
    // earlier one has destroyed. One that is added meanwhile is first heard at the next text.
    for (Callback* callback : std::vector<Callback*>(callbacks<Callback>())) // one may end another
        if (std::ranges::count(callbacks<Callback>(), callback))
            callback->onInput(input);
    return input.resultBuffer();
}

// What requests call, until this ends.
template <auto get, auto set> class Hearing
{
public:
    // Without a callback nothing is set, so what was installed before goes on hearing and the
    // destructor has nothing to put back.
    explicit Hearing(SelectionCallback callback)
    {
        get(&m_before);
        if (callback)
            set(callback);
        m_isSet = callback;
    }
    ~Hearing()
    {
        if (m_isSet)
            set(m_before);
    }
    Hearing(const Hearing&) = delete;
    Hearing& operator=(const Hearing&) = delete;

private:
    SelectionCallback m_before = nullptr;
    bool m_isSet;
};

} // namespace

resbuf* Prompt::InputCallbackArgs::resultBuffer() const
{
    resbuf* list = nullptr;
    // Goes from last to first and puts each item before the list, so A, B, C come out in that
    // order.
    for (int i = m_objects.length() - 1; i >= 0; --i) {
        resbuf* const item = zrutNewRb(RTENAME);
        zrdbGetZdsName(item->value.nameValue, m_objects[i]);
        item->next = std::exchange(list, item);
    }
    // Objects win over an error text. With neither, the answer is null.
    return list || m_error.empty() ? list : zrutBuildList(RTSTR, m_error.c_str(), 0);
}

Prompt::KeywordCallback::KeywordCallback()
{
    callbacks<KeywordCallback>().push_back(this);
}
Prompt::KeywordCallback::~KeywordCallback()
{
    std::erase(callbacks<KeywordCallback>(), this);
}
Prompt::UnknownCallback::UnknownCallback()
{
    callbacks<UnknownCallback>().push_back(this);
}
Prompt::UnknownCallback::~UnknownCallback()
{
    std::erase(callbacks<UnknownCallback>(), this);
}

// The prompt

void Prompt::setMessageForAdding(const ZrString& message)
{
    // White space at both ends goes and the ending is added: "\nPick walls " becomes "Pick walls:
    // ".
    m_adding = ZrString(message).trim(L" \t\r\n") + L": ";
}
void Prompt::setMessageForRemoval(const ZrString& message)
{
    m_removal = ZrString(message).trim(L" \t\r\n") + L": ";
}

bool Prompt::setKeywords(const ZrString& list, const ZrString& globalNames)
{
    ZrString beside;
    // The old keywords are gone even if the new list turns out to be wrong. Text that stands
    // beside the keywords also counts as a failure.
    m_keywords.clear();
    return ZrEdPromptParser::parse(list, globalNames, beside, m_keywords) && beside.empty();
}

void Prompt::set(wchar_t option, bool on)
{
    // An option stands in the string at most once, so setting it twice changes nothing. Taking A
    // out of "SAD" joins "S" and "D".
    const std::size_t place = m_options.find(option);
    if (on && place == ZrString::npos)
        m_options += option;
    else if (!on && place != ZrString::npos)
        m_options = m_options.substr(0, place) + m_options.substr(place + 1);
}

void Prompt::getSelection(ZrEdPromptSelectionResult& result, const ZrEdSelectionFilter* filter) const
{
    const ZrString words = m_keywords.initGetString();
    const bool hearsWords = !words.empty(), hearsTexts = !callbacks<UnknownCallback>().empty();
    const bool hasTexts = !m_adding.empty() || !m_removal.empty();
    // The request takes both texts or none. If just one was set, the core's own text fills the
    // other place. Both strings must outlive the call, as `texts` only points into them.
    const ZrString adding = m_adding.empty() ? rcCoreMsg(Message::SelectObjects) : m_adding,
                   removal = m_removal.empty() ? rcCoreMsg(Message::RemoveObjects) : m_removal;
    const wchar_t* const texts[] = {adding.c_str(), removal.c_str()};

    // Each part announces an argument or a listener of the request. With own texts, keywords and
    // the option S, the mode is "_:$:K:S".
    ZrString mode = L"_";
    mode += hasTexts ? L":$" : L"";
    mode += hearsTexts ? L":?" : L"";
    mode += hearsWords ? L":K" : L"";
    for (const wchar_t option : m_options)
        mode += ZrString(L":") + option;

    const Hearing<zredSSGetKwordCallbackPtr, zredSSSetKwordCallbackPtr> keywords(
        hearsWords ? tell<KeywordCallback> : nullptr);
    const Hearing<zredSSGetOtherCallbackPtr, zredSSSetOtherCallbackPtr> unknown(
        hearsTexts ? tell<UnknownCallback> : nullptr);
    zds_name set{};
    const int status =
        zredSSGet(mode.c_str(), hasTexts ? texts : nullptr, hearsWords ? words.c_str() : nullptr,
                  filter ? filter->resultBuffer() : nullptr, &set);
    // The status is passed on in any case, but the set in `result` changes only after a normal
    // end.
    result.m_status = static_cast<Zorv::PromptStatus>(status);
    if (status != ListStatus::Normal)
        return;
    result.m_set.initSelectionSet(&set);
    // The name of the set is given back here, once `result` has been filled from it.
    zredSSFree(&set);
}
