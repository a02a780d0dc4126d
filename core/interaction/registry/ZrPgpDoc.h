// One alias file in memory: short names of commands, and names that run programs.
#pragma once

#include <list>
#include <variant>
#include <vector>

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

// "L,*LINE": typed L runs LINE.
struct ZrPgpCommandAlias {
    ZrString name;
    ZrString command;

    ZrString toString() const;
};

// "EDIT,open,1,File to edit: ": typed EDIT asks for a file and runs "open" with it.
struct ZrPgpShellCommand {
    static constexpr int kRunsBeside = 1; // runMode 0 or 1: nobody waits for the program
    static constexpr int kQuotes = 8;     // a bit of runMode: the answer goes between quotes
    static constexpr int kImports = 1; // bits of commandFlags: the program writes "$cmd", which is read into
    static constexpr int kImportsBlock = 2; // the drawing, or as the block that was asked for

    ZrString name;
    ZrString command;
    int runMode = 0;
    ZrString prompt{}; // empty: nothing is asked. "*" in front: the answer may contain blanks
    int commandFlags = 0;

    ZrString toString() const;
};

using PgpAliases = ZrArray<const ZrPgpCommandAlias*>;

class ZrPgpDoc;
class ZrPgpManager;

class ZrPgpDocReactor
{
public:
    virtual ~ZrPgpDocReactor() = default;
    virtual void newRecordAdded(const ZrPgpDoc* document, const ZrPgpCommandAlias* alias) = 0;
    virtual void documentsLoaded(const ZrPgpManager* manager) = 0;
};

// Names are found in any case. What is handed out lives until the document is edited or loaded again.
class IZrPgpDoc
{
public:
    virtual ~IZrPgpDoc() = default;

    virtual void reset() = 0;
    virtual bool load(bool acceptShellCommands) = 0; // false: there is no such file
    virtual bool save() = 0;

    virtual const ZrPgpShellCommand* findShellCommand(const wchar_t* name) const = 0;
    virtual const ZrPgpCommandAlias* findCommandAlias(const wchar_t* name) const = 0;
    virtual void getShellCommandNames(ZrArray<ZrString>& names) const = 0; // adds to the list
    virtual void getCommandsAliases(PgpAliases& aliases) const = 0;        // the same, newest first

    // Both save; false: the change lives in memory only.
    virtual bool addCommandAlias(const ZrPgpCommandAlias& alias) = 0;
    virtual bool setCommandsAliases(const std::vector<ZrPgpCommandAlias>& aliases) = 0;
};

// A file that is found along the support path, or at its full path.
class ZrPgpDoc : public IZrPgpDoc
{
public:
    explicit ZrPgpDoc(const wchar_t* fileName) : m_fileName(fileName) {}

    const ZrString& fileName() const { return m_fileName; } // once loaded: the full path

    void reset() override { m_records.clear(); }
    bool load(bool acceptShellCommands) override;
    // All files of that name along the support path, each over those that are found later: what is never
    // saved.
    bool loadEach(bool acceptShellCommands);
    bool save() override;
    const ZrPgpShellCommand* findShellCommand(const wchar_t* name) const override;
    const ZrPgpCommandAlias* findCommandAlias(const wchar_t* name) const override;
    void getShellCommandNames(ZrArray<ZrString>& names) const override;
    void getCommandsAliases(PgpAliases& aliases) const override;
    void removeCommandAlias(const wchar_t* name);
    bool addCommandAlias(const ZrPgpCommandAlias& alias) override;
    bool setCommandsAliases(const std::vector<ZrPgpCommandAlias>& aliases) override; // others stay

private:
    using Record = std::variant<ZrPgpCommandAlias, ZrPgpShellCommand>;

    bool read(const ZrString& path, bool acceptShellCommands);
    void add(ZrPgpCommandAlias alias);
    void add(ZrPgpShellCommand command); // in place of others of its name

    ZrString m_fileName;
    std::list<Record> m_records; // newest first: it hides others of its name
};

void uniqueCommandsAliases(PgpAliases& aliases); // sorted by name; of each name the first one stays
// The one with the same name and the same command.
const ZrPgpCommandAlias* findAlias(const ZrPgpCommandAlias& alias, const PgpAliases& aliases);
