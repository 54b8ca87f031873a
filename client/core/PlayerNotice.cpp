/*
 * Points each notice at a coroutine that ends at once, so callers can await it without a null
 * check.
 */
#include "client/core/PlayerNotice.h"

template <class... Args>
static Ref<Routine> Nothing(Args...)
{
    co_return;
}

Ref<Routine> (*PlayerNotice::Tell)(std::string, std::int32_t) = &Nothing;
Ref<Routine> (*PlayerNotice::QuitAfter)(std::string, std::string) = &Nothing;
Ref<Routine> (*PlayerNotice::WaitForNetwork)() = &Nothing;
Ref<Routine> (*PlayerNotice::CloseApplication)() = &Nothing;
