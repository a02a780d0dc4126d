// Tells who wants to know that long work goes on.
#pragma once

class ZrApHeartBeatReactor
{
public:
    virtual void heartBeat() = 0;

protected:
    ~ZrApHeartBeatReactor() = default;
};

// Long work calls sendBeat often; listeners hear it at most once a second.
class ZrApHeart
{
public:
    static void addReactor(ZrApHeartBeatReactor* reactor); // added twice: told twice
    static void removeReactor(ZrApHeartBeatReactor* reactor);
    static void sendBeat();
};
