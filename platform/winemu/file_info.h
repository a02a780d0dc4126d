// Programs beside this one that keep files the same here and on a server, and what they know of a file.
#pragma once

#include "runtime/ZrString.h"

class FileInfoHandler
{
public:
    static constexpr const wchar_t* connector = L"FileConnector"; // names of those that know hubs begin so

    virtual ZrString name() const = 0;
    virtual bool handles(const ZrString& path) const = 0;
    virtual ZrString relativePath(const ZrString& path) const = 0; // on the server
    virtual void place(const ZrString& path, ZrString& hub, ZrString& project) const = 0;
    virtual void item(const ZrString& path, ZrString& item, ZrString& version) const = 0;

protected:
    ~FileInfoHandler() = default;
};

// Modules add handlers, and take them away before they go.
class FileInfoHandlersManager
{
public:
    static void add(const FileInfoHandler& handler);
    static void remove(const FileInfoHandler& handler);
    static const FileInfoHandler* findFromFile(const ZrString& path); // null: nobody knows the file
};
