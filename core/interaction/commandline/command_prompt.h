#pragma once

void post_cmd_prompt(); // "Command:", unless it already stands there
