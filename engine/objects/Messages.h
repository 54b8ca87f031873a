#pragma once

#include <string>

/// Messages to scene objects by name, as the platform side sends them.
namespace Messages
{
/// Queues a message, from any thread. At the start of the next frame each component of the active object of
/// that name that has the operation gets the text. A missing object is logged.
void Send(std::string object, std::string operation, std::string text);
} // namespace Messages
