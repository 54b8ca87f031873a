#include "engine/objects/Messages.h"

#include "engine/io/Threads.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"

namespace
{
void Deliver(const std::string& name, const std::string& operation, const std::string& text)
{
    SceneObject* object = Scenes::FindObject(name);
    if (!object)
        return Log::Warning("Message " + operation + ": there is no active object \"" + name + "\"");
    bool heard = false;
    Value argument = text;
    for (const Ref<Component>& component : object->GetComponents(ClassOf<Component>()))
    {
        if (!component || !component->classRecord().FindOperation(operation))
            continue;
        heard = true;
        Log::Guard(
            [&]
            {
                if (!InvokeByName(*component, operation, std::span(&argument, 1)) &&
                    !InvokeByName(*component, operation))
                    Log::Error("Message " + operation + ": " + std::string(component->classRecord().name()) +
                               " takes no text in it");
            });
    }
    if (!heard)
        Log::Warning("Message " + operation + ": no component of \"" + name + "\" has it");
}
} // namespace

void Messages::Send(std::string object, std::string operation, std::string text)
{
    MainThread::Post([object = std::move(object), operation = std::move(operation), text = std::move(text)]
                     { Deliver(object, operation, text); });
}
