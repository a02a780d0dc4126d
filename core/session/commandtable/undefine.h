// Built-in commands that nobody needs any more answer only to their name with a "." before it.
#pragma once

void deprecateBuiltInCommands();
