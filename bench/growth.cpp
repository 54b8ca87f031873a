// uses engine/ui engine/physics client/core
// Whether ten times the objects cost more than ten times as much: what a player with little never notices, and one
// with much does.

#include "bench/Measure.h"
#include "client/core/TimerManager.h"
#include "engine/device/Device.h"
#include "engine/objects/Event.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Text.h"

#include <random>
#include <ranges>

namespace
{
using Work = std::function<void()>;

/// How much more each of ten times `few` costs than each of `few`. `prepare` makes so many and gives the work to
/// measure.
void Grows(std::string_view what, const std::function<Work(int count)>& prepare, double limit = 2,
           int few = 1'000)
{
    // Infinity lets the first measurement replace it. After that the smallest time counts, as
    // disturbances only ever make a run longer.
    double seconds[2] = {INFINITY, INFINITY};
    const int rounds = few > 1'000 ? 3 : 9; // short ones are easily disturbed
    // Both sizes take turns within a round, so a slow spell of the machine is likely to touch both
    // and not only one.
    for (int round = 0; round < rounds; ++round)
        for (int i : {0, 1})
        {
            // Made before the clock is read: what prepare does is not measured, only the work it
            // returns.
            const Work work = prepare(i ? few * 10 : few);
            const double start = ProgramSeconds();
            work();
            seconds[i] = std::min(seconds[i], ProgramSeconds() - start);
            // After the time is taken, so clearing up is not measured, and the next size does not
            // start among the objects of this one.
            Frame::Reset();
        }
    std::printf("  %.3f us for each of %d\n", seconds[0] / few * 1e6, few);
    // 1 means that an object costs the same in both sizes. If 1,000 take 1 ms and 10,000 take 10
    // ms, this is 10 / 1 / 10 = 1; work that grows with the square would take 100 ms and give 10.
    Report(what, seconds[1] / seconds[0] / 10, limit);
}

void Frames(int count = 1)
{
    for (int i = 0; i < count; ++i)
        Frame::Run(0.02);
}

// A null parent gives objects without one. The pointers do not keep the objects alive, so none may
// be used after its object has ended.
std::vector<Transform*> Children(Transform* parent, int count)
{
    std::vector<Transform*> made;
    for (int i = 0; i < count; ++i)
        made.push_back(SceneObject::Make("child", parent)->transform());
    return made;
}

// Stays suspended for so long. The 1,000 seconds asked for below far outlast the frames that are
// run, so these routines are still waiting when the measurement ends.
Ref<Routine> Wait(float seconds)
{
    co_await Seconds(seconds);
}

void Objects()
{
    const auto parent = [] { return SceneObject::Make("parent")->transform(); };
    // Making the parent and its children all happens in the returned work, so all of it is timed.
    Grows("making children", [&](int count) { return [=] { Children(parent(), count); }; });
    Grows("making objects without a parent", [](int count) { return [=] { Children(nullptr, count); }; });
    for (const bool hasParent : {true, false})
    {
        const std::string of = hasParent ? " of a parent" : " of a scene";
        // Objects are made in the untimed part and acted on in the timed one. The returned work
        // holds copies of the list and of the act, because the locals here are gone by the time it
        // runs.
        const auto work = [&](const std::string& what, auto&& act, double limit = 2)
        {
            Grows(
                what + of,
                [&](int count)
                {
                    auto all = Children(hasParent ? parent() : nullptr, count);
                    return [all, act] { act(all); };
                },
                limit);
        };
        using All = std::vector<Transform*>;
        const auto end = [](Transform* one) { DestroyNow(one->sceneObject()); };
        work("ending each, from the first,", [=](const All& all) { std::ranges::for_each(all, end); });
        work("ending each, from the last,",
             [=](const All& all) { std::ranges::for_each(all | std::views::reverse, end); });
        // Takes the list by value since it reorders it. The fixed seed gives the same order in
        // each round, and the shuffle is part of the time.
        work(
            "ending each, in any order,",
            [=](All all)
            {
                std::ranges::shuffle(all, std::minstd_rand(1));
                std::ranges::for_each(all, end);
            },
            3);
        work("ending each at the frame's end",
             [](const All& all)
             {
                 for (Transform* one : all)
                     Destroy(one->sceneObject());
                 // Part of the timed work, because Destroy leaves the end of the objects to the
                 // frame.
                 Frames();
             });
        work("moving each to another parent",
             [](const All& all)
             {
                 Transform* other = SceneObject::Make("other")->transform();
                 for (Transform* one : all)
                     one->SetParent(other);
             });
        // All between move on by one: a microsecond where there are 10,000.
        work(
            "moving each to the first place",
            [](const All& all) { std::ranges::for_each(all, &Transform::SetAsFirstSibling); }, 15);
        // A few nanoseconds each, as long as the objects are in the processor's cache.
        work(
            "moving each to the last place",
            [](const All& all) { std::ranges::for_each(all, &Transform::SetAsLastSibling); }, 4);
        work(
            "asking each for its place",
            [](const All& all)
            {
                // The sum and the abort give the calls a visible use, so the compiler cannot drop
                // them. Places 0 to 9,999 add up to 49,995,000, which an int holds, so the sum
                // does not turn negative.
                for (int sum = 0; Transform * one : all)
                    if ((sum += one->siblingIndex()) < 0)
                        std::abort();
            },
            4);
    }
    // One call ends the whole tree; the children are made beforehand and never handled one by one.
    Grows("ending a parent with all its children",
          [&](int count)
          {
              Transform* all = parent();
              Children(all, count);
              return [all] { DestroyNow(all->sceneObject()); };
          });
    Grows("objects that end in one frame, beside as many routines that wait",
          [](int count)
          {
              // If the end of an object had to look through the waiting routines, ten times both
              // would cost a hundred times as much, and the ratio would come to about 10.
              for (int i = 0; i < count; ++i)
                  TimerManager::AddCoroutine(Wait(1000));
              return [all = Children(nullptr, count)]
              {
                  for (Transform* each : all)
                      Destroy(each->sceneObject());
                  Frames();
              };
          });
}

// Counted, so that a Ref can hold it while an event knows it by plain pointer.
struct Listening : Counted
{
    int heard = 0;
    void Hear() { ++heard; }
};

void Callbacks()
{
    for (const bool fromFirst : {true, false})
        Grows(fromFirst ? "listeners that come and leave in turn" : "listeners that leave from the last",
              [=](int count)
              {
                  // These references keep the listeners alive for as long as the event may call
                  // them.
                  std::vector<Ref<Listening>> all;
                  for (int i = 0; i < count; ++i)
                      all.push_back(New<Listening>());
                  // Mutable because the reversal below changes the captured copy of the list.
                  return [=]() mutable
                  {
                      Action<> event;
                      for (const Ref<Listening>& one : all)
                          event.Add(one.get(), &Listening::Hear);
                      event();
                      // Removing in the order of adding takes the first listener each time, and
                      // reversed the last. A list that searches or closes gaps from one end would
                      // be slow in only one of the two.
                      if (!fromFirst)
                          std::ranges::reverse(all);
                      for (const Ref<Listening>& one : all)
                          event.Remove(one.get(), &Listening::Hear);
                  };
              });
    Grows("timers that are added, fire and are taken out",
          [](int count)
          {
              Device::facts.gameRunning = true;
              return [=]
              {
                  std::vector<int> ids;
                  for (int i = 0; i < count; ++i)
                      ids.push_back(TimerManager::AddFrame([] {}, 1, 0));
                  Frames(3);
                  // The timers have had three frames to fire before they are taken out. The frame
                  // that follows is timed too, in case removal leaves work to it.
                  std::ranges::for_each(ids, &TimerManager::DelTimer);
                  Frames();
              };
          });
}

void Colliders()
{
    const auto make = [](int count, bool mobile)
    {
        std::vector<Transform*> all = Children(SceneObject::Make("all")->transform(), count);
        for (int i = 0; i < count; ++i)
        {
            // Rows of 100, 2 apart. The row is an integer division made before the multiplication:
            // number 250 stands at x = 50 * 2 = 100 and z = 2 * 2 = 4.
            all[i]->setPosition({i % 100 * 2.0f, 0, i / 100 * 2.0f});
            if (mobile)
                all[i]->AddComponent<RigidBody>();
            all[i]->AddComponent<BoxCollider>();
        }
        return all;
    };
    // Straight down from a height of 100 onto the origin, where collider 0 stands, with a reach
    // that goes far past it.
    const auto cast = []
    {
        RaycastHit hit;
        Physics::Raycast({0, 100, 0}, {0, -1, 0}, hit, 1000);
    };
    // The comma makes the colliders first and then gives cast as the work. Only that first cast is
    // timed, with whatever the physics put off until someone asks.
    Grows(
        "a first cast over colliders", [=](int count) { return make(count, false), cast; }, 3);
    for (const bool mobile : {false, true})
        Grows(
            mobile ? "colliders with bodies switched off and on" : "colliders switched off and on",
            [=](int count)
            {
                const std::vector<Transform*> all = make(count, mobile);
                // A cast before the clock starts takes the cost of the first one out of the
                // switching measured here.
                cast();
                return [=]
                {
                    // Off first and then on, so that the colliders are all back when the cast
                    // below has to take the changes in.
                    for (const bool on : {false, true})
                        for (Transform* one : all)
                            one->sceneObject()->SetActive(on);
                    cast();
                };
            },
            3);
}

// The RectTransform is added first, since it takes the place; then comes the graphic or layout
// that the caller asked for.
template <class T>
T& Add(Transform& parent, Vector2 place)
{
    auto* object = SceneObject::Make("graphic", &parent);
    object->AddComponent<RectTransform>()->setAnchoredPosition(place);
    return *object->AddComponent<T>();
}

/// A canvas with so many below one graphic.
template <class Parent, class Child>
SceneObject* Fill(int count)
{
    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    Transform* parent = Add<Parent>(*canvas->transform(), {0, 0}).transform();
    // The x runs from 0 to 90 and begins again, so any number of children shares the same ten
    // places. More of them do not cover more of the canvas.
    for (int i = 0; i < count; ++i)
        Add<Child>(*parent, {i % 10 * 10.0f, 0});
    // The graphic that holds the children, not the canvas; who needs the canvas goes up by one
    // parent.
    return parent->sceneObject();
}

void Graphics()
{
    // 1,000 of them fit into the processor's cache, so more would seem slow.
    const auto grows = [](std::string_view what, const std::function<Work(int count)>& prepare,
                          double limit = 2) { Grows(what, prepare, limit, 10'000); };
    // Making them is timed as well here. The other measurements fill the canvas beforehand.
    grows("making graphics and their first frame",
          [](int count)
          {
              return [=]
              {
                  Fill<RectMask, RawImage>(count);
                  Frames();
              };
          });
    grows(
        "graphics behind a mask, switched off and on",
        [](int count)
        {
            SceneObject* list = Fill<RectMask, RawImage>(count);
            // The first frame is run untimed, so that only the switching and the frame after it
            // count.
            Frames();
            return [list]
            {
                for (const bool on : {false, true})
                    for (Transform* child : list->transform()->children())
                        child->sceneObject()->SetActive(on);
                Frames();
            };
        },
        5); // few processors' caches hold the larger number; a square would be 10
    grows("layouts beside each other in their first frame",
          [](int count)
          {
              Fill<RawImage, HorizontalLayoutGroup>(count);
              return [] { Frames(); };
          });
    grows("the end of a canvas full of texts",
          [](int count)
          {
              SceneObject* list = Fill<RectMask, Text>(count);
              Frames();
              return [list]
              {
                  // The list's parent is the canvas, so this ends everything that Fill made.
                  Destroy(list->transform()->parent()->sceneObject());
                  Frames();
              };
          });
}
} // namespace

int main(int, char** arguments)
{
    // The argument list ends with a null pointer, so without an argument this stays empty and all
    // groups run. With one, such as colliders, only the group of that name does.
    const std::string_view only = arguments[1] ? arguments[1] : "";
    // The first entry spells out std::pair so that the list's type can be deduced from it; the
    // braces after it are converted to that type.
    for (const auto& [name, run] : {std::pair("objects", &Objects),
                                    {"callbacks", &Callbacks},
                                    {"colliders", &Colliders},
                                    {"graphics", &Graphics}})
        if (only.empty() || only == name)
            run();
    return Verdict();
}
