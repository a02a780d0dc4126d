#include "pal/Operation.h"

#include "pal/queue/message_queue.h"
#include "pal/Seat.h"

#include <utility>

namespace Quenlark::Zorvexa::PAL
{
using zr::MessageQueue;
namespace WindowMessage = zr::WindowMessage;

bool Operation::isKeyPressed(int key)
{
    return MessageQueue::get().keysTaken().isDown(key);
}

bool Operation::isKeyPressedAsync(int key)
{
    return MessageQueue::get().keysNow().isDown(key);
}

// The queue counts breaks as they come, so a look costs nothing and needs no pause between looks.
bool Operation::userBreak(bool checkKeys, unsigned int)
{
    MessageQueue::get().readSource();
    return checkKeys && MessageQueue::get().waitingBreaks() > 0;
}

void Operation::drainKeyQueue()
{
    MessageQueue::get().drop({nullptr, WindowMessage::KeyDown, WindowMessage::LastKey});
}

void Operation::takeBreaks()
{
    MessageQueue::get().dropBreaks();
}

bool Operation::hasMouse()
{
    return true;
}

namespace
{
bool movesCount = false;
}

bool MessageUtilities::hasPendingMessage(unsigned int message)
{
    const MessageQueue& queue = MessageQueue::get();
    return queue.waits(message) || (movesCount && queue.waits(WindowMessage::MouseMove));
}

bool MessageUtilities::checkAdditionalMessages(bool check)
{
    return std::exchange(movesCount, check);
}

unsigned long MessageUtilities::getMessageExtraInfo()
{
    return MessageQueue::get().extraInfo();
}

const Input::PointerEventData* Input::getPointerEventData(unsigned int id)
{
    return zr::Seat::get().pointerEventData(id);
}
} // namespace Quenlark::Zorvexa::PAL
