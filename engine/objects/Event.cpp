#include "engine/objects/Event.h"

#include "engine/objects/Invoke.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(ScriptFunction, Counted) {}

REGISTER(ContentListener)
{
    c.Field<&ContentListener::target>("target");
    c.Field<&ContentListener::operation>("operation");
    c.Field<&ContentListener::text>("text");
    c.Field<&ContentListener::number>("number");
    c.Field<&ContentListener::object>("object");
}

REGISTER(EventBase, Counted)
{
    c.Property<&EventBase::contentListenerCount>("contentListenerCount");
    c.Operation<[](EventBase& self, Ref<ScriptFunction> function)
                { self.callbackOps().addFunction(self.callback(), std::move(function)); }>("AddListener");
    c.Operation<[](EventBase& self, Ref<ScriptFunction> function) {
        self.callbackOps().removeFunction(self.callback(), std::move(function));
    }>("RemoveListener");
    c.Operation<[](EventBase& self) { self.callbackOps().assign(self.callback(), nullptr); }>(
        "RemoveAllListeners");
}

void ContentListener::Call() const
{
    if (!target)
        return;
    const Operation* wanted = target->classRecord().FindOperation(operation, 1);
    if (!wanted)
    {
        if (!InvokeByName(*target, operation))
            Log::Error("No operation " + operation + " on " + std::string(target->classRecord().name()));
        return;
    }
    Value argument;
    switch (wanted->parameters[0].type->kind)
    {
    case Kind::Text:
    case Kind::TextView:
    case Kind::OptionalText:
        argument = text;
        break;
    case Kind::Reference:
    case Kind::Pointer:
        argument = object;
        break;
    case Kind::Bool:
        argument = number != 0;
        break;
    default:
        argument = number;
    }
    InvokeByName(*target, operation, std::span(&argument, 1));
}

void EventBase::CallContent() const
{
    for (const ContentListener& listener : std::vector(contentListeners))
        Log::Guard([&] { listener.Call(); });
}
