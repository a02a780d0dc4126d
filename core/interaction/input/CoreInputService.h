// The host of the command line: it may show a text differently by what the request accepts.
#pragma once

class ICoreInputHost
{
public:
    virtual ~ICoreInputHost() = default;
    virtual void stringReadBegins(unsigned controlBits) = 0; // InputControl
};

class CoreInputService
{
public:
    static void setHost(ICoreInputHost* host) { m_host = host; } // null: none any more; not owned
    static ICoreInputHost* getHost() { return m_host; }

private:
    static inline ICoreInputHost* m_host = nullptr;
};
