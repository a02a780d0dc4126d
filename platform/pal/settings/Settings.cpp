/*
 * Gives the program its settings and environment variables through small container handles. Roots
 * turns a section into a path in the user's or the machine's half of the tree, and the container
 * it returns keeps only that path and whether it may write. Values are looked up in SettingsTree
 * at each call, so a container sees later changes. Environment variables go through the same
 * container calls, but to a layer in memory laid over what getenv gives. The expander, the profile
 * name and that layer are shared by the whole process.
 */
#include "pal/Settings.h"

#include "pal/folders.h"
#include "pal/product.h"
#include "pal/settings/expansion.h"
#include "pal/settings/tree.h"
#include "pal/settings_of_run.h"
#include "runtime/fold.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>

namespace Quenlark::Zorvexa::PAL::Settings
{
using zr::Half;
using zr::KeyPath;
using zr::SettingsTree;
using zr::SettingsValue;
namespace Registry = zr::Registry;

namespace
{
IUserProfileVariableExpander* expander = nullptr;

// What this program set in its environment; the rest comes from outside.
class Environment
{
public:
    static Environment& get()
    {
        // Never deleted, so destructors of static objects can still ask for variables while the
        // program ends.
        static Environment& environment = *new Environment;
        return environment;
    }

    std::optional<std::wstring> find(const wchar_t* name)
    {
        const std::lock_guard lock(m_mutex);
        // Names set here are compared folded, while getenv gets the name as the caller spelled it.
        const auto own = m_own.find(zr::foldedName(name));
        if (own != m_own.end())
            return own->second;
        const char* outer = std::getenv(zr::toUtf8(name).c_str());
        return outer ? std::optional(std::wstring(zr::fromUtf8(outer))) : std::nullopt;
    }

    void set(const wchar_t* name, const wchar_t* text)
    {
        const std::lock_guard lock(m_mutex);
        // A null text is kept as an empty one, so the variable then exists. The environment of the
        // process itself stays as it was.
        m_own[zr::foldedName(name)] = text ? text : L"";
    }

    bool remove(const wchar_t* name)
    {
        const std::lock_guard lock(m_mutex);
        // Takes away only what set() stored: a variable of that name from outside shows through
        // again, and one that was never set here gives false.
        return m_own.erase(zr::foldedName(name)) > 0;
    }

private:
    std::mutex m_mutex;
    std::map<std::wstring, std::wstring> m_own;
};
} // namespace

struct Container::Imp {
    KeyPath path;
    bool writing = false;
    bool isEnvironment = false;
};

Container::Container() = default;
Container::~Container() = default;
Container::Container(const Container&) = default;
Container& Container::operator=(const Container&) = default;
Container::Container(std::shared_ptr<Imp> imp) : m_imp(std::move(imp)) {}

bool Container::good() const
{
    // Asked anew each time, since the key may have been removed after the container was made.
    return m_imp && (m_imp->isEnvironment || SettingsTree::get().exists(m_imp->path));
}

ZrString Container::name() const
{
    // For "A\B" the last backslash is at 1 and the name is "B". Without one, npos + 1 wraps to 0
    // and the whole path is the name.
    return m_imp ? m_imp->path.path.substr(m_imp->path.path.rfind(L'\\') + 1) : std::wstring();
}

bool Container::exists(const wchar_t* value) const
{
    if (!m_imp)
        return false;
    return m_imp->isEnvironment ? Environment::get().find(value).has_value()
                                : SettingsTree::get().value(m_imp->path, value).has_value();
}

unsigned int Container::getUInt32(const wchar_t* value, unsigned int otherwise) const
{
    if (!m_imp || m_imp->isEnvironment)
        return otherwise;
    const auto found = SettingsTree::get().value(m_imp->path, value);
    // The type has to be a number: a text such as "5" gives the other value, as a missing one
    // does.
    return found && found->type == Registry::Number ? found->number() : otherwise;
}

ZrString Container::getString(const wchar_t* value, const wchar_t* otherwise) const
{
    if (!m_imp)
        return otherwise;
    if (m_imp->isEnvironment) {
        const auto found = Environment::get().find(value);
        return found ? ZrString(*found) : ZrString(otherwise);
    }
    const auto found = SettingsTree::get().value(m_imp->path, value);
    if (!found || !found->isText())
        return otherwise;
    return found->type == Registry::ExpandableText ? zr::expandStoredText(found->text()) : found->text();
}

bool Container::setUInt32(const wchar_t* value, unsigned int number)
{
    return m_imp && m_imp->writing && !m_imp->isEnvironment &&
           SettingsTree::get().setValue(m_imp->path, SettingsValue::ofNumber(value, number)) ==
               Registry::Done;
}

bool Container::setString(const wchar_t* value, const wchar_t* text, bool expandable)
{
    if (!m_imp || !m_imp->writing)
        return false;
    if (m_imp->isEnvironment) {
        Environment::get().set(value, text);
        return true;
    }
    // Substituted before storing, the reverse of what getString does on reading, and the type
    // records that. The view below points into this string, which must live until ofText has
    // copied it.
    const ZrString stored = expandable ? zr::textToStore(text) : ZrString(text);
    const unsigned type = expandable ? Registry::ExpandableText : Registry::Text;
    const std::wstring_view view(stored.c_str(), stored.size());
    return SettingsTree::get().setValue(m_imp->path, SettingsValue::ofText(value, view, type)) ==
           Registry::Done;
}

bool Container::removeValue(const wchar_t* value)
{
    if (!m_imp || !m_imp->writing)
        return false;
    return m_imp->isEnvironment ? Environment::get().remove(value)
                                : SettingsTree::get().removeValue(m_imp->path, value) == Registry::Done;
}

bool Container::removeKey(const wchar_t* child)
{
    // Null and empty names are refused before a path is made of them. Keys below the child go with
    // it.
    return m_imp && m_imp->writing && !m_imp->isEnvironment && child && *child &&
           SettingsTree::get().removeKey(m_imp->path.below(child), SettingsTree::Children::Remove) ==
               Registry::Done;
}

void Container::enumerate(const std::function<bool(const Container& child)>& callback) const
{
    if (!m_imp || m_imp->isEnvironment)
        return;
    for (const std::wstring& name : SettingsTree::get().childNames(m_imp->path)) {
        // The child may write just when this container may, so a reader can't hand out a writer.
        const Imp child{m_imp->path.below(name.c_str()), m_imp->writing, false};
        if (!callback(Container(std::make_shared<Imp>(child))))
            return;
    }
}

void Container::enumerateValues(const std::function<bool(const ZrString& value)>& callback) const
{
    if (!m_imp || m_imp->isEnvironment)
        return;
    for (const SettingsValue& value : SettingsTree::get().values(m_imp->path)) {
        if (!callback(value.name))
            return;
    }
}

Container Roots::open(const ZrString& path) const
{
    const KeyPath key{Half::User, std::wstring(path)};
    // Opening for writing creates the key, and a failure gives an empty container, on which all
    // writing calls return false. Opening for reading creates nothing and doesn't check that the
    // key exists.
    if (m_writing && SettingsTree::get().makeKey(key) != Registry::Done)
        return {};
    return Container(std::make_shared<Container::Imp>(Container::Imp{key, m_writing, false}));
}

Container Roots::currentProfile(const wchar_t* section) const
{
    return roaming(ZrString(L"Profiles\\") + currentProfileName() + L"\\" + section);
}

Container Roots::roaming(const wchar_t* path) const
{
    return open(roamingRootName() + L"\\" + path);
}

void Roots::getProductSettings(const wchar_t* section, const ContainerCallback& callback, bool) const
{
    // The root of the language comes first, so its values win over the general ones. A callback
    // that returns true asks for the next root; false ends the search.
    for (const ZrString& root : {productCultureSpecificRootName(), roamingRootName()}) {
        const KeyPath key{Half::Machine, std::wstring(root + L"\\" + section)};
        if (SettingsTree::get().exists(key) &&
            !callback(Container(std::make_shared<Container::Imp>(Container::Imp{key, false, false}))))
            return;
    }
}

namespace
{
ZrString& profileName()
{
    static ZrString name;
    return name;
}
} // namespace

const wchar_t* Roots::currentProfileName()
{
    return profileName();
}

void Roots::setCurrentProfileName(const wchar_t* name)
{
    profileName() = name;
}

ZrString Roots::roamingRootName()
{
    using namespace zr::Product;
    return ZrString::format(L"Software\\%s\\%s\\%s", Company, Name, Release);
}

ZrString Roots::productCultureSpecificRootName()
{
    return roamingRootName() + L"\\" + zrudGetProductUILanguage();
}

Roots read()
{
    return Roots(false);
}

Roots write()
{
    return Roots(true);
}

ZrString getProductSettingsString(const wchar_t* section, const wchar_t* value, const wchar_t* otherwise,
                                  bool all)
{
    ZrString found = otherwise;
    read().getProductSettings(
        section,
        [&](const Container& container) {
            const bool isMissing = !container.exists(value);
            if (!isMissing)
                found = container.getString(value, otherwise);
            return isMissing;
        },
        all);
    return found;
}

unsigned int getProductSettingsUInt32(const wchar_t* section, const wchar_t* value, unsigned int otherwise,
                                      bool all)
{
    unsigned int found = otherwise;
    read().getProductSettings(
        section,
        [&](const Container& container) {
            // The first root that has the value settles it, whatever its type: a text found there
            // gives the fallback, and the second root isn't asked.
            const bool isMissing = !container.exists(value);
            if (!isMissing)
                found = container.getUInt32(value, otherwise);
            return isMissing;
        },
        all);
    return found;
}

Container envVars()
{
    return Container(std::make_shared<Container::Imp>(Container::Imp{{}, true, true}));
}

ZrString expandEnvVars(const wchar_t* text)
{
    const ZrString source = text;
    ZrString expanded;
    std::size_t done = 0;
    // With only X set, to "a", "50% of %X%" first tries the name " of " between 2 and 7. It isn't
    // set, so the search goes on from 7, finds "X" and gives "50% of a". Values put in aren't
    // searched again, since start and done both move past the closing sign in the source.
    for (std::size_t start = source.find(L'%'); start != ZrString::npos; start = source.find(L'%', start)) {
        const std::size_t end = source.find(L'%', start + 1);
        if (end == ZrString::npos)
            break;
        const auto value = Environment::get().find(source.substr(start + 1, end - start - 1));
        if (!value) {
            start = end; // may begin a name itself
            continue;
        }
        expanded += source.substr(done, start - done) + ZrString(*value);
        start = done = end + 1;
    }
    return expanded + source.substr(done);
}

} // namespace Quenlark::Zorvexa::PAL::Settings

ZrString zr::expandStoredText(ZrString text)
{
    if (Quenlark::Zorvexa::PAL::Settings::expander)
        Quenlark::Zorvexa::PAL::Settings::expander->expandString(text);
    return text;
}

ZrString zr::textToStore(ZrString text)
{
    if (Quenlark::Zorvexa::PAL::Settings::expander)
        Quenlark::Zorvexa::PAL::Settings::expander->substituteString(text);
    return text;
}

namespace Quenlark::Zorvexa::PAL::Settings
{
void regUserProfileVariableExpander(IUserProfileVariableExpander* newExpander)
{
    expander = newExpander;
}

void unregUserProfileVariableExpander(IUserProfileVariableExpander* oldExpander)
{
    // A newer expander stays when the one it replaced is taken away late.
    if (expander == oldExpander)
        expander = nullptr;
}

ZrString takeNotice()
{
    return SettingsTree::get().takeNotice();
}

void flush() {}
void close()
{
    SettingsTree::get().close();
}

// A count rather than a flag, so that with nested scopes the state holds until the last one ends.
static std::atomic<int> scopesForThisRun = 0;

ForThisRun::ForThisRun()
{
    ++scopesForThisRun;
}
ForThisRun::~ForThisRun()
{
    --scopesForThisRun;
}
bool ForThisRun::holds()
{
    return scopesForThisRun > 0;
}

Change::Change()
{
    SettingsTree::get().beginChange();
}

Change::~Change()
{
    if (!m_done)
        SettingsTree::get().endChange(false);
}

bool Change::commit()
{
    // Set before the outcome is known: even after a failed commit the destructor must not end the
    // change a second time.
    m_done = true;
    return SettingsTree::get().endChange(true);
}
} // namespace Quenlark::Zorvexa::PAL::Settings

const wchar_t* zrGetEnvString(const wchar_t* name)
{
    // Callers keep the pointer for a while, so each name has a place of its own.
    static std::mutex mutex;
    static std::map<std::wstring, std::wstring> answers;
    const auto found = Quenlark::Zorvexa::PAL::Settings::Environment::get().find(name);
    if (!found)
        return nullptr;
    const std::lock_guard lock(mutex);
    // Entries of a map don't move, so the pointer outlasts questions for other names. The next one
    // for this name, in the same spelling, rewrites the text.
    return (answers[name] = *found).c_str();
}

bool zrEnvVarExists(const wchar_t* name)
{
    // A variable set to an empty text exists as well, as only a missing one gives null.
    return zrGetEnvString(name);
}
