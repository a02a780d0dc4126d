/*
 * Gives named variables their values, wherever these are kept: in the drawing or the profile,
 * reached through hooks, or just in memory. ZrRxVariable is the face of a ZrRxVariableState, which
 * reads and stores, while an overrule may replace what readers see. A change is checked first,
 * then put to the reactors, who may veto or replace it, then stored, and only then announced.
 * Reactors are plain pointers in the state and must be removed before they die.
 */
#include "runtime/ZrRxVariable.h"

#include "runtime/hooks.h"
#include "runtime/variables/state.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxVariableOverrule.h"

#include <algorithm>
#include <cstdlib>

ZR_RX_CLASS(ZrRxVariable, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxVariableReactor, L"ZrRxObject", nullptr)

namespace
{

// Takes over the text that a hook or an overrule gave.
VariableValue taken(resbuf& item)
{
    const VariableValue value(item);
    // Freed only after the value is made from it. Hooks and overrules must therefore give texts
    // that come from malloc.
    if (item.restype == RTSTR)
        std::free(item.value.stringValue);
    return value;
}

using Read = bool (*)(const wchar_t*, resbuf&);

// Changes the value only if there is a hook, it answers, and its answer converts to the variable's
// type. Otherwise the caller's value stays.
bool readInto(VariableValue& value, const ZrRxVariableState& state, Read read)
{
    resbuf item{nullptr, state.type, {}};
    if (!read || !read(state.name, item))
        return false;
    VariableValue found = taken(item);
    const bool fits = found.convertTo(state.type);
    if (fits)
        value = found;
    return fits;
}

} // namespace

// A drawing is asked at every call, anything else once. The result refers to a member that a later
// read may overwrite, so keep a copy if it must last.
const VariableValue& ZrRxVariableState::read() const
{
    if (storage == ZrRxVariable::Drawing) { // another drawing may be current now
        if (!readInto(value, *this, zrrxHooks().readDrawingVariable))
            value = standard;
    } else if (!isRead) {
        // Set before the hook is called: if that asks for the same variable, it gets the standard
        // value instead of starting another read.
        isRead = true;
        value = standard;
        if (storage == ZrRxVariable::Profile)
            readInto(value, *this, zrrxHooks().readProfileVariable);
    }
    return value;
}

bool ZrRxVariableState::store(const VariableValue& newValue)
{
    const resbuf item = newValue.borrowed();
    // The drawing keeps the value, so nothing is remembered here, and its refusal goes back to the
    // caller.
    if (storage == ZrRxVariable::Drawing && zrrxHooks().writeDrawingVariable)
        return zrrxHooks().writeDrawingVariable(name, item);
    // read() falls back to the standard value each time when no drawing answers, so the new value
    // has to be put there.
    if (storage == ZrRxVariable::Drawing)
        standard = newValue; // no drawings in this program
    value = newValue;
    // Otherwise the next read() would put the standard or the profile's value over the new one.
    isRead = true;
    if (storage == ZrRxVariable::Profile && zrrxHooks().writeProfileVariable)
        zrrxHooks().writeProfileVariable(name, item);
    return true;
}

// Needs an overrule, as the pointer isn't tested. If that one is disabled, suppressed or fails,
// the stored value is seen.
const VariableValue& ZrRxVariableState::seenThroughIt() const
{
    if (!overrule->isEnabled() || suppressed > 0 || isOverruling)
        return stored();
    // An overrule may ask for the variable that it overrules. It then gets the stored value
    // instead of calling itself without end.
    isOverruling = true;
    resbuf item{nullptr, type, {}};
    const Zorv::ErrorStatus status = overrule->getValue(item);
    isOverruling = false;
    // Kept in a member because the function returns a reference.
    return status == Zorv::eOk ? overruled = taken(item) : stored();
}

ZrRxVariable::ZrRxVariable() : m_state(new ZrRxVariableState) {}

ZrRxVariable::~ZrRxVariable()
{
    delete m_state;
}

const wchar_t* ZrRxVariable::name() const
{
    return m_state->name;
}

short ZrRxVariable::primaryType() const
{
    return m_state->type;
}

int ZrRxVariable::secondaryType() const
{
    return m_state->secondary;
}

int ZrRxVariable::typeFlags() const
{
    return m_state->typeFlags;
}

int ZrRxVariable::storageType() const
{
    return m_state->storage;
}

// Null when the variable has no limits. Otherwise it points into the state and lasts as long as
// the variable.
const ZrRxVariable::Range* ZrRxVariable::range() const
{
    return m_state->hasRange ? &m_state->range : nullptr;
}

bool ZrRxVariable::isReadOnly(ZrString* reason) const
{
    if (reason)
        reason->clear();
    return m_state->isReadOnly;
}

bool ZrRxVariable::isLocked() const
{
    return m_state->isLocked;
}

Zorv::ErrorStatus ZrRxVariable::getValue(resbuf& value) const
{
    m_state->seen().copyTo(value);
    return Zorv::eOk;
}

namespace
{

// Reactors may leave, or delete each other, while they are told.
template <class Tell> void tellReactors(const ZrRxVariableState& state, Tell tell)
{
    if (state.quiet > 0)
        return;
    // The round runs over a copy, and each listener is looked up in the live list before its call.
    // Those who join meanwhile aren't told this time.
    const std::vector<ZrRxVariableReactor*> listeners = state.reactors;
    for (ZrRxVariableReactor* listener : listeners)
        if (std::find(state.reactors.begin(), state.reactors.end(), listener) != state.reactors.end())
            if (!tell(*listener))
                return;
}

// Both limits belong to the range. Values that aren't numbers always pass.
bool isInRange(const ZrRxVariableState& state, const VariableValue& value)
{
    return !state.hasRange || !value.isNumber() ||
           (value.number() >= state.range.minimum && value.number() <= state.range.maximum);
}

} // namespace

// Every refusal before store() leaves the old value in place. A null errorText is allowed, and the
// text is filled only by a veto.
Zorv::ErrorStatus ZrRxVariable::setValue(const resbuf& value, const void* setter, ZrString* errorText,
                                         bool quietly)
{
    if (errorText)
        errorText->clear();
    // A setter opens variables that are read-only, but not locked ones.
    if (m_state->isLocked || (m_state->isReadOnly && !setter))
        return Zorv::eRefused;
    VariableValue wanted(value);
    if (!wanted.convertTo(m_state->type))
        return Zorv::eWrongKind;
    if (!isInRange(*m_state, wanted))
        return Zorv::eBadArgument;

    // A copy, as the reactors need the old value after the new one is stored.
    const VariableValue before = m_state->stored();
    const bool isHeard = !quietly && !m_state->reactors.empty();
    if (isHeard) {
        ZrRxVariableChangingEventArgs question(wanted.borrowed(), before.borrowed());
        tellReactors(*m_state, [&](ZrRxVariableReactor& listener) {
            listener.changing(this, question);
            // The first veto ends the round, so later reactors aren't asked.
            return !question.isVetoed();
        });
        if (question.isVetoed()) {
            if (errorText)
                *errorText = question.message();
            return Zorv::eVetoed;
        }
        // Reactors may have put in another value, which must pass the same checks of type and
        // range as the first.
        VariableValue replaced(question.newValue());
        if (!replaced.convertTo(m_state->type) || !isInRange(*m_state, replaced))
            return Zorv::eBadArgument;
        wanted = replaced;
    }
    if (!m_state->store(wanted))
        return Zorv::eNoDatabase;
    if (isHeard)
        tellChanged(before, wanted);
    return Zorv::eOk;
}

// Unlike the question before a change, this can't be stopped: each reactor's turn returns true.
void ZrRxVariable::tellChanged(const VariableValue& before, const VariableValue& now) const
{
    const ZrRxVariableChangedEventArgs news(now.borrowed(), before.borrowed());
    tellReactors(*m_state, [&](ZrRxVariableReactor& listener) {
        listener.changed(this, news);
        return true;
    });
}

// For when the source has changed behind the variable's back. A value that nobody has read yet
// needs no news, since the first read fetches it anyway.
void ZrRxVariable::reread()
{
    if (!m_state->isRead)
        return;
    const VariableValue before = m_state->value;
    m_state->isRead = false;
    if (const VariableValue now = m_state->stored(); now != before)
        tellChanged(before, now);
}

void ZrRxVariable::addReactor(ZrRxVariableReactor* reactor)
{
    auto& all = m_state->reactors;
    // Each reactor stands in the list once, so it is told once and a single removal is enough.
    if (reactor && std::find(all.begin(), all.end(), reactor) == all.end())
        all.push_back(reactor);
}

void ZrRxVariable::removeReactor(ZrRxVariableReactor* reactor)
{
    std::erase(m_state->reactors, reactor);
}

void ZrRxVariableChangingEventArgs::veto(const wchar_t* message)
{
    m_isVetoed = true;
    m_message = message;
}

void ZrRxVariableChangingEventArgs::setNewValue(const resbuf& value, void*)
{
    m_newValue = value;
    if (value.restype != RTSTR)
        return;
    // The text is copied and the new value pointed at the copy, so the caller's string may go
    // while the arguments live on.
    m_text = value.value.stringValue;
    m_newValue.value.stringValue = const_cast<wchar_t*>(m_text.c_str());
}

// Counts rather than switches: with two of these alive quiet is 2, and reactors hear again only
// when both are gone. The variable must outlive them; null does nothing.
ZrRxVariableDisableReactorEvents::ZrRxVariableDisableReactorEvents(ZrRxVariable* variable)
    : m_variable(variable)
{
    if (m_variable)
        ++m_variable->state().quiet;
}

ZrRxVariableDisableReactorEvents::~ZrRxVariableDisableReactorEvents()
{
    if (m_variable)
        --m_variable->state().quiet;
}

// The caller owns the result and describes it with zrdbiSetOldImpVar() before use.
ZrRxVariable* zrdbiMakeOldVar()
{
    return new ZrRxVariable;
}

// Sets the description only; the value, the standard value and the reactors stay as they are. The
// limits count only with hasRange.
void zrdbiSetOldImpVar(ZrRxVariable* variable, const wchar_t* name, short primaryType, int secondaryType,
                       int typeFlags, bool isReadOnly, bool isLocked, int storageType, bool hasRange,
                       int minimum, int maximum)
{
    ZrRxVariableState& state = variable->state();
    state.name = name;
    state.type = primaryType;
    state.secondary = secondaryType;
    state.typeFlags = typeFlags;
    state.isReadOnly = isReadOnly;
    state.isLocked = isLocked;
    state.storage = storageType;
    state.hasRange = hasRange;
    state.range = {minimum, maximum};
}
