/*
 * Stands in for the internet as long as it exists: one object is both the accessor that gets
 * registered and the service it hands out, and the destructor withdraws it. What is sent is copied
 * on disk to `copy`, and a fetch answers with that same path, so a test has to name `copy` before
 * either. With `works` cleared, fetches and sends end in kIsLocal, while asking about an https:
 * address still gives kIsRemote.
 */
#pragma once

#include <filesystem>
#include <string>

#include "runtime/utf8.h"
#include "settings/internet_files.h"

// A service behind addresses: it keeps what it is sent in the file `copy`, and gives that to who asks.
struct Net : CProxyInetImp, CProxyInetImpAccessor {
    Net() { CProxyInet::RegisterProxyInetAccessor(this); }
    ~Net() override { CProxyInet::RegisterProxyInetAccessor(nullptr); }
    CProxyInetImp* GetProxyInetImp() override { return this; }
    void DeleteProxyInetImp() override {}
    bool PreProcessURL(ZrString&) override { return false; }
    bool IsInternetConnected() override { return true; }
    ZrString SwitchAwayFromInternetDir(const ZrString& from) override { return from; }
    int TransferFile(const ZrString& address, ZrString& file, int mode, bool) override
    {
        constexpr int asks = 1, fetches = 2, sends = 4, isFetched = 20000;
        if (mode == asks && address.starts_with(L"https:"))
            return kIsRemote;
        if (mode == fetches && works) {
            file = zr::fromUtf8(copy);
            return isFetched;
        }
        // Asking about an address without https: ends here too. `file` stays as it was given.
        if (mode != sends || !works)
            return kIsLocal;
        local = zr::toUtf8(file);
        // The copy is made whatever `answer` holds, and it throws if the sent file doesn't exist.
        std::filesystem::copy_file(local, copy, std::filesystem::copy_options::overwrite_existing);
        sentTo = address;
        return answer;
    }
    bool IsRemoteFile(const ZrString& file, ZrString& address) override
    {
        // `address` is overwritten even when the result is false.
        address = remoteName;
        return !remoteName.empty() && zr::toUtf8(file) == temporary;
    }
    bool AddToFilenameCache(const ZrString&, const ZrString&, bool) override { return true; }
    bool CreateInternetTempFile(const ZrString& address, ZrString& file) override
    {
        remoteName = address;
        file = zr::fromUtf8(temporary);
        return true;
    }
    bool GetFavoritesDirectory(ZrString&) override { return false; }
    bool SupportSaveAs(const ZrString&) override { return false; }
    bool ProcessRemoteFile(const ZrString&, bool, bool) override { return true; }

    bool works = true;
    int answer = kSent;
    std::string copy, local, temporary;
    ZrString sentTo, remoteName;
};
