/*
 * Calls the listeners that content has set on an event, and registers events for scripts.
 * CallContent goes through the stored listeners; Call looks up the operation by name on the target
 * and chooses the argument to pass. Script functions go another way: callbackOps wraps them and
 * callback keeps them, apart from contentListeners.
 */
#include "engine/objects/Event.h"

#include "engine/objects/Invoke.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/ScriptLine.h"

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
                {
                    if (function)
                        self.callback().Add(self.callbackOps().listener(std::move(function)));
                    else
                        ScriptLine::ReportMisspelt("AddListener got nil in place of a function");
                }>("AddListener");
    c.Operation<[](EventBase& self, Ref<ScriptFunction> function)
                {
                    if (function)
                        self.callback().Remove(*self.callbackOps().listener(std::move(function)));
                }>("RemoveListener");
    c.Operation<[](EventBase& self) { self.callback().Clear(); }>("RemoveAllListeners");
}

void ContentListener::Call() const
{
    if (!target)
        return;
    // Content sets at most one of the three. When all are empty the operation tells what is meant: nothing,
    // if it has a form without arguments, or else an empty value of its argument's kind.
    const Value values[] = {object, text, number};
    const bool isSet[] = {static_cast<bool>(object), !text.empty(), number != 0};
    bool isPlain = std::none_of(std::begin(isSet), std::end(isSet), std::identity());
    const Operation* plain = target->classRecord().FindOperation(operation, 0);
    if (isPlain && plain && plain->inputs() == 0 && InvokeByName(*target, operation))
        return;
    // Tries object, text and number in this order until one converts. With all empty and a float
    // parameter, the null object and the empty text are refused and 0 is passed.
    for (int i = 0; i < 3; ++i)
        if ((isPlain || isSet[i]) && InvokeByName(*target, operation, std::span(&values[i], 1)))
            return;
    // Reached when no value fitted, for instance when a text is set but the operation takes no
    // argument.
    if (!InvokeByName(*target, operation))
        Log::Error("No operation " + operation + " on " + std::string(target->classRecord().name()));
}

// Each listener is copied before its call, so it can change the list without losing its own data.
// The count is taken at the start, so listeners appended meanwhile wait for the next call; the
// second bound covers a list that has shrunk.
void EventBase::CallContent() const
{
    // The list may change meanwhile.
    for (std::size_t i = 0, count = contentListeners.size(); i < count && i < contentListeners.size(); ++i)
        Log::Guard([listener = contentListeners[i]] { listener.Call(); });
}
