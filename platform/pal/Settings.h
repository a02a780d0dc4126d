// The settings: one tree of keys with typed values, half the user's, half the machine's. A write is in the
// file before the call returns; other running programs see it at once.
#pragma once

#include "runtime/forward.h"

#include <functional>
#include <memory>

namespace Quenlark::Zorvexa::PAL::Settings
{
// One key. A small handle that outlives the roots it came from; names compare without regard to case.
class Container
{
public:
    Container(); // of nothing: not good, answers the defaults
    ~Container();
    Container(const Container&);
    Container& operator=(const Container&);

    bool good() const; // the key is there
    ZrString name() const;

    // The value named "" is the key's own. A value of the other kind counts as missing.
    bool exists(const wchar_t* value) const;
    unsigned int getUInt32(const wchar_t* value, unsigned int otherwise) const;
    ZrString getString(const wchar_t* value, const wchar_t* otherwise) const;

    bool setUInt32(const wchar_t* value, unsigned int number);
    // An expandable text is stored with "%UserProfile%" for the home folder, so that it fits other users.
    bool setString(const wchar_t* value, const wchar_t* text, bool expandable = false);
    bool removeValue(const wchar_t* value);
    bool removeKey(const wchar_t* child); // with all below it

    // Keys below this one; values of this one. By name, until the callback answers false.
    void enumerate(const std::function<bool(const Container& child)>& callback) const;
    void enumerateValues(const std::function<bool(const ZrString& value)>& callback) const;

private:
    struct Imp;
    std::shared_ptr<Imp> m_imp;
    friend class Roots;
    friend Container envVars();
    explicit Container(std::shared_ptr<Imp> imp);
};

// Where settings begin. For reading, a key that is missing stays missing; for writing it is made.
class Roots
{
public:
    Container currentProfile(const wchar_t* section) const; // "": the profile itself
    Container roaming(const wchar_t* path) const;           // below the user's product key

    // The machine's containers of that section, the language's own first, until the callback answers false.
    using ContainerCallback = std::function<bool(const Container&)>;
    void getProductSettings(const wchar_t* section, const ContainerCallback& callback, bool all = true) const;

    static const wchar_t* currentProfileName();
    static void setCurrentProfileName(const wchar_t* name);
    // The product's key of the user, and of the machine for the product's language.
    static ZrString roamingRootName();
    static ZrString productCultureSpecificRootName();

private:
    Container open(const ZrString& path) const;
    explicit Roots(bool writing) : m_writing(writing) {}
    friend Roots read();
    friend Roots write();
    bool m_writing;
};

Roots read();
Roots write();

// The first container of the section that has the value answers.
ZrString getProductSettingsString(const wchar_t* section, const wchar_t* value, const wchar_t* otherwise,
                                  bool all = true);
unsigned int getProductSettingsUInt32(const wchar_t* section, const wchar_t* value, unsigned int otherwise,
                                      bool all = true);

// The process's environment; what is set here is never stored.
Container envVars();

// Replaces "%NAME%" by what the environment says.
ZrString expandEnvVars(const wchar_t* text);

// Rewrites expandable texts on their way into the store and out of it.
class IUserProfileVariableExpander
{
public:
    virtual ~IUserProfileVariableExpander() = default;
    virtual void substituteString(ZrString& text) = 0;
    virtual void expandString(ZrString& text) = 0;
};
void regUserProfileVariableExpander(IUserProfileVariableExpander* expander);
void unregUserProfileVariableExpander(IUserProfileVariableExpander* expander);

// What the user should be told once about the state of the settings; mostly nothing.
ZrString takeNotice();
void flush(); // nothing waits: every write is in the file already

// All writes until commit() count together or not at all. Nests: the outermost decides.
class Change
{
public:
    Change();
    ~Change(); // takes the writes back unless they were committed
    Change(const Change&) = delete;
    Change& operator=(const Change&) = delete;
    bool commit();

private:
    bool m_done = false;
};
} // namespace Quenlark::Zorvexa::PAL::Settings

// One of envVars(); null when missing. Valid until the same name is asked for again.
const wchar_t* zrGetEnvString(const wchar_t* name);
bool zrEnvVarExists(const wchar_t* name);
