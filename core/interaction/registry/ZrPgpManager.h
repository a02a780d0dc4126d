// All alias files of the program, and what a short name means by them.
#pragma once

#include <memory>

#include "registry/ZrPgpDoc.h"

class ZrPgpManager
{
public:
    enum ZrPgpDocType : int { kMain = 0, kSynonyms = 1, kCorrections = 2 };

    static bool init();
    static void tellFaults();        // of the files, once the first drawing is there
    static ZrPgpManager* instance(); // without documents before init and after destroy
    static void destroy();

    bool loadPgpDocuments();
    void clearPgpDocuments();

    // What the main file says hides the user's corrections, and these hide the synonyms.
    const ZrPgpCommandAlias* findCommandAlias(const wchar_t* name) const; // null: no such name
    const ZrPgpShellCommand* findShellCommand(const wchar_t* name) const;
    bool getShellCommandNames(ZrArray<ZrString>& names) const; // false: there are none
    bool getCommandsAliases(PgpAliases& aliases) const;
    IZrPgpDoc* getDoc(ZrPgpDocType type) const; // null: no such file

    void addReactor(ZrPgpDocReactor* reactor);
    void removeReactor(ZrPgpDocReactor* reactor);
    void notifyNewRecordAdded(const ZrPgpDoc* document, const ZrPgpCommandAlias* alias) const;
    void notifyDocumentsLoaded() const;

    static bool isUseSplitProdPGP(); // the user's aliases have a file of their own
    static bool isAspInstalled();    // alias files may not run programs

private:
    std::unique_ptr<IZrPgpDoc> m_documents[3]; // by type
    std::vector<ZrPgpDocReactor*> m_reactors;

    template <class Function> auto firstAnswer(const Function& ask) const;
};

// Tells the usage client which short names the user has. For hosts.
void pgpLogSettings();
void logPgpDoc(const wchar_t* key, ZrPgpManager::ZrPgpDocType type);
