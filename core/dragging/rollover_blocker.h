// No highlighting under the pointer while this lives; a keep-alive wins over any number of blocks.
#pragma once

class ZrRolloverBlocker
{
public:
    enum ZrRolloverBlockerFlags { kBlock, kKeepAlive };

    explicit ZrRolloverBlocker(ZrRolloverBlockerFlags kind = kBlock);
    ~ZrRolloverBlocker();
    ZrRolloverBlocker(const ZrRolloverBlocker&) = delete;
    ZrRolloverBlocker& operator=(const ZrRolloverBlocker&) = delete;

    static bool isBlocking();

private:
    ZrRolloverBlockerFlags m_kind;
    static int m_sBlocking;
    static int m_sKeepAlives;
};
