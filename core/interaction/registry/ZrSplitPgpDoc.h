// The product's alias file with the user's laid over it. Only the user's is ever written: it holds what
// differs, and "[NONE]" in place of the command for a name that the user took away.
#pragma once

#include <memory>

#include "registry/ZrPgpDoc.h"

class ZrSplitPgpDoc : public IZrPgpDoc
{
public:
    ZrSplitPgpDoc(const wchar_t* userFileName, const wchar_t* mainFileName)
        : m_user(userFileName), m_main(mainFileName)
    {
    }

    const ZrString& getUserPGPFileName() const { return m_user.fileName(); }

    void reset() override;
    bool load(bool acceptShellCommands) override;
    bool save() override { return m_isLoaded && m_user.save(); }
    const ZrPgpShellCommand* findShellCommand(const wchar_t* name) const override;
    const ZrPgpCommandAlias* findCommandAlias(const wchar_t* name) const override;
    void getShellCommandNames(ZrArray<ZrString>& names) const override;
    void getCommandsAliases(PgpAliases& aliases) const override;
    void getUserCommandsAliases(PgpAliases& aliases) const;
    bool addCommandAlias(const ZrPgpCommandAlias& alias) override;
    bool setCommandsAliases(const std::vector<ZrPgpCommandAlias>& aliases) override; // the whole set
    bool resetToDefault();

    // Lays the aliases of another file over a list.
    static void mergeAliasFile(const wchar_t* fileName, std::vector<ZrPgpCommandAlias>& aliases);

private:
    ZrPgpDoc m_user;
    ZrPgpDoc m_main;
    bool m_isLoaded = false;
};
