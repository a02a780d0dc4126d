// What the user does right now: keys, buttons, and whether a long operation should stop.
#pragma once

namespace Quenlark::Zorvexa::PAL
{
namespace Operation
{
// As of the message taken last: what held when the user clicked, not what holds by now.
bool isKeyPressed(int key);
// As of this moment.
bool isKeyPressedAsync(int key);

// Escape or Ctrl+C waits in the queue. Looks at most once an interval, so loops may ask for every entity.
bool userBreak(bool checkKeys, unsigned int intervalMilliseconds);

// Drops all keys that wait.
void drainKeyQueue();
// The same up to the last Escape: it has ended something, and means nothing that comes.
void takeBreaks();
bool hasMouse();
} // namespace Operation

namespace MessageUtilities
{
bool hasPendingMessage(unsigned int message);
// From now on pointer moves count as waiting too; answers what held before.
bool checkAdditionalMessages(bool check);
// Goes with the message taken last; 0xFFFFFFFF marks a long right press.
unsigned long getMessageExtraInfo();
} // namespace MessageUtilities

namespace Input
{
struct PointerEventData {
    unsigned int keyStates = 0;    // 4 Shift, 2 Ctrl
    unsigned int buttonChange = 0; // 1 left, 2 right, 4 middle
    bool inContact = false;
};
// What a pen, finger or mouse did last; null for an id that never spoke.
const PointerEventData* getPointerEventData(unsigned int id);
} // namespace Input
} // namespace Quenlark::Zorvexa::PAL
