#pragma once

#include <string>

/// Texts to scene objects by name, as the platform side sends them.
namespace Messages
{
/// From any thread. At the next frame's start every component that has the operation gets the text, on the
/// active object of that name. When there is none, a log line says so.
void Send(std::string object, std::string operation, std::string text);
} // namespace Messages
