/*
 * Lets listeners end nearly anything while the program is calling them, and checks that it
 * survives. A `Meddler` gets to know a few objects through their class records, puts a listener on
 * their callbacks and gives random orders; when a callback comes, the listener destroys, ends or
 * releases something, or repeats the running order. The fixture begins afresh for each try and
 * writes down its name and seed first. The tries run in a child process, so a crash there becomes
 * a failure that names the last one.
 */
#include "engine/objects/Event.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Walk.h"
#include "engine/ui/EventSystem.h"
#include "tests/client/classes/InUse.h"
#include "tests/engine/ui/UIFixture.h"

#include <iostream>
#include <random>

namespace
{
/// Uses things by the records of their classes, listens to all their callbacks, and does the worst in them: ends the
/// sender, what it belongs to or what it stands on, or gives the order again that is being carried out. It keeps
/// nothing alive but what it is told to hold.
class Meddler
{
public:
    // A thing at depth 3 still gets listeners, but what it refers to would be at depth 4 and is
    // refused. `TryClass` passes this depth for parts that are not to be followed further.
    static constexpr int c_deepest = 3; ///< how far it looks

    // Choices and arguments are drawn from this one generator, so a name and a seed are enough to
    // ask for the same try again.
    explicit Meddler(int seed) : m_random(seed) {}

    /// As a script does that keeps it in a variable, until a listener drops it.
    void Hold(Counted* thing)
    {
        m_held.emplace_back(thing);
        // As the first call on a new meddler this puts the thing at `m_things[0]`, the place that
        // `GiveOrder` and `Meddle` favour.
        Know(thing, nullptr);
    }
    /// A new one that belongs to nobody; null when there is no way to make one.
    Ref<Counted> Make(const Class& kind)
    {
        try
        {
            if (!kind.isAbstract())
                return Ref<Counted>::Adopt(kind.Create()->handle());
            // An abstract class can't be created through its record, so one of its constructors is
            // called with random arguments.
            if (!kind.constructors().empty())
                return Call(nullptr, kind.constructors()[Below(kind.constructors().size())]);
        }
        catch (const std::exception&)
        {
        }
        return nullptr;
    }
    /// Gives it what content would have it refer to.
    void Furnish(Counted& thing)
    {
        // `Fill` picks among the things known so far and stores null when none fits, so the
        // candidates have to be known before this is called.
        for (const Property* field : thing.classRecord().contentFields())
            if (field->isField() && field->type->kind == Kind::Reference)
                Fill(*field->type, field->At(SelfOf(thing)));
    }
    /// Listens to what belongs to no object.
    void KnowStatics()
    {
        for (const Class* kind : Class::All())
            for (const Property& property : kind->properties())
                if (property.isStatic && IsCallback(property))
                    Listen(nullptr, *kind, property);
    }
    /// Listens to it and to what it leads to.
    void Know(Counted* thing, Counted* owner, int depth = 0)
    {
        constexpr std::size_t c_most = 60;
        if (!thing || depth > c_deepest || m_things.size() >= c_most || thing->destroyed() ||
            std::ranges::any_of(m_things, [&](const Thing& known) { return known.it == thing; }))
            return;
        // It is entered before its properties are looked at, so a reference that leads back here
        // finds it known and the walk ends.
        m_things.push_back({thing, owner});
        for (const Property* property : Readable(thing->classRecord()))
            Look(*thing, *property, depth);
    }
    /// Uses a member of one of them, mostly of the first, or touches it.
    void GiveOrder()
    {
        // Three draws in four take the first thing, and the fourth picks from the whole list: with
        // 10 things the first gets 0.75 + 0.25 / 10 = 77.5% of the orders.
        const Weak<Counted> it = m_things[Below(4) ? 0 : Below(m_things.size())].it;
        if (!it)
            return;
        const std::vector<Member>& members = MembersOf(it->classRecord());
        // The range reaches past the members, and a number beyond them means a touch. With 40
        // members it is 0 to 50, so 11 of 51 numbers touch; with none it is 0, a touch each time.
        const std::size_t member = Below(members.size() + members.size() / 4 + 1);
        // The order takes a copy of the generator along, so a listener that repeats it through
        // `m_order` gives the same arguments again.
        const Order before =
            std::exchange(m_order, {it, member < members.size() ? members[member] : Member{}, m_random});
        CarryOut(m_order);
        m_order = before;
    }

    /// All callbacks that were called.
    static std::set<const Property*>& heard()
    {
        // Shared by the meddlers of the whole process, since the test counts at the end how many
        // callbacks came in any try.
        static std::set<const Property*> s_heard;
        return s_heard;
    }
    static bool IsCallback(const Property& property)
    {
        // Two shapes count: a callback held directly in a field, and an object whose class derives
        // from `EventBase`. A callback behind a getter is left out, as `Listen` needs the address
        // of the field.
        const Type* type = property.type;
        return type && ((type->kind == Kind::Callback && property.isField()) ||
                        (type->classRecord && type->kind != Kind::Enum &&
                         type->classRecord().Is(ClassOf<EventBase>())));
    }

private:
    struct Thing
    {
        // Both are weak, so that knowing a thing never keeps it alive.
        Weak<Counted> it, owner;
    };
    // At most one of the two is set; with neither, the order is a touch.
    struct Member
    {
        const Operation* operation;
        const Property* property;
    };
    struct Order
    {
        Weak<Counted> to;
        Member member{};
        std::minstd_rand random; ///< gives its arguments
    };
    struct Listener : ScriptFunction
    {
        Listener(Meddler& meddler, Counted* sender, const Class& kind, const Property* callback)
            : meddler(meddler)
            , sender(sender)
            , kind(kind)
            , callback(callback)
        {
        }
        // `types` begins one place before the arguments, so the type of `arguments[i]` is `types[i
        // + 1]`.
        void Call(const Type* const* types, int count, void* const* arguments, void*) override
        {
            if (callback)
                heard().insert(callback);
            // The sender stays at index 0 even when it is null, because `Meddle` tells by that
            // entry whether the call has a sender.
            std::vector<Weak<Counted>> about{sender};
            std::optional<std::int64_t> id;
            // The first four-byte integer is taken for an id and later ones are passed over.
            // Objects are kept weakly, since the meddling may end them.
            for (int i = 0; i < count; ++i)
                if (const Type& type = *types[i + 1]; type.kind == Kind::Integer && type.size == 4 && !id)
                    id = LoadInteger(type, arguments[i]);
                else if (const Ref<Counted> object = ReferenceAt(type, arguments[i]))
                    about.emplace_back(object);
            meddler.Meddle(kind, about, id);
        }
        bool closed() const override { return meddler.m_isOver; }

        // A plain reference, so the meddler has to outlive its listeners; `Try` sees to that by
        // keeping them all.
        Meddler& meddler;
        Weak<Counted> sender;
        const Class& kind;        ///< the sender's, or that of a static callback
        const Property* callback; ///< null for one that is an argument
    };

    // `end` must not be 0, as it is a divisor. A draw of 100 with an end of 4 gives 100 / 7 = 14,
    // and 14 % 4 = 2.
    std::size_t Below(std::size_t end) { return m_random() / 7 % end; }

    static std::vector<const Property*> Readable(const Class& kind)
    {
        std::vector<const Property*> all;
        // The bases are walked too, but what these three classes declare themselves is passed
        // over, so the walk doesn't spread from a component over its object and the rest of the
        // scene.
        for (const Class* at = &kind; at; at = at->base())
            if (at != &ClassOf<Component>() && at != &ClassOf<SceneObject>() && at != &ClassOf<Transform>())
                for (const Property& property : at->properties())
                    if (property.marks & (Marks::Read | Marks::Write) && property.type)
                        all.push_back(&property);
        return all;
    }
    /// Without those that end the program or its scripts, as they should, or leave it.
    static const std::vector<Member>& MembersOf(const Class& kind)
    {
        // Built once for each class. A `std::map` doesn't move its entries, so the reference that
        // a caller holds stays good when a nested order adds another class.
        static std::map<const Class*, std::vector<Member>> s_all;
        const auto [found, isNew] = s_all.try_emplace(&kind);
        if (!isNew)
            return found->second;
        const auto isLeft = [](std::string_view name)
        {
            constexpr std::string_view c_left[] = {"Quit",  "Restart", "Exit",    "Crash",
                                                   "Close", "Install", "OpenUrl", "Url"};
            // Any part of the name counts, in this spelling: `CloseAll` would be left out, `close`
            // would not.
            return std::ranges::any_of(c_left,
                                       [&](std::string_view part) { return name.find(part) != name.npos; });
        };
        for (const Class* at = &kind; at && at != &ClassOf<Counted>(); at = at->base())
        {
            for (const Operation& operation : at->operations())
                if (!isLeft(operation.name))
                    found->second.push_back({&operation, nullptr});
            // Callbacks are not among the writable members, so an order can't overwrite one and
            // lose the listener on it.
            for (const Property& property : at->properties())
                if (property.marks & Marks::Write && !property.isStatic && !IsCallback(property))
                    found->second.push_back({nullptr, &property});
        }
        return found->second;
    }

    void Look(Counted& thing, const Property& property, int depth)
    {
        // `KnowStatics` listens to these once, instead of once for each object of the class.
        if (property.isStatic)
            return;
        if (IsCallback(property))
            Listen(&thing, thing.classRecord(), property);
        else
            Know(Read(property, SelfOf(thing)), &thing, depth + 1);
    }
    void Listen(Counted* sender, const Class& kind, const Property& property)
    {
        const auto function = New<Listener>(*this, sender, kind, &property);
        if (property.type->kind == Kind::Callback)
            static_cast<CallbackBase*>(property.At(sender))->Add(property.type->callback->listener(function));
        else if (const Ref<Counted> event = Read(property, sender))
            static_cast<EventBase&>(*event).callback().Add(
                static_cast<EventBase&>(*event).callbackOps().listener(function));
    }
    static Ref<Counted> Read(const Property& property, void* self)
    {
        const Kind kind = property.type->kind;
        if (kind != Kind::Reference && kind != Kind::Pointer && kind != Kind::Backward)
            return nullptr;
        ArgumentBuffer store;
        // A field is read where it lies. A getter writes into raw storage, which is marked as
        // constructed only after it has returned, so that a getter that throws leaves nothing to
        // destroy.
        void* value = property.isField() ? property.At(self) : store.Make(*property.type, false);
        try
        {
            if (!property.isField())
            {
                property.get(self, value);
                store.MarkConstructed(value);
            }
        }
        catch (const std::exception&)
        {
            return nullptr;
        }
        return ReferenceAt(*property.type, value);
    }
    // Gives one strong reference for the three ways in which an object can be stored, and null for
    // values of other kinds.
    static Ref<Counted> ReferenceAt(const Type& type, const void* value)
    {
        switch (type.kind)
        {
        case Kind::Reference:
            return *static_cast<const Ref<Counted>*>(value);
        case Kind::Backward:
            return static_cast<const Weak<Counted>*>(value)->get();
        case Kind::Pointer:
            return *static_cast<Counted* const*>(value);
        default:
            return nullptr;
        }
    }

    // What it says.

    void CarryOut(const Order& order)
    {
        // Held strongly while the order runs, so a listener may destroy the object without its
        // memory going from under the call.
        const Ref<Counted> self = order.to.get();
        // The order draws from its own generator, and the outer one comes back below. `m_passed`
        // is put aside likewise, so a nested order doesn't drop what the outer one has passed.
        const std::minstd_rand random = std::exchange(m_random, order.random);
        const std::vector<Ref<Counted>> outer = std::exchange(m_passed, {});
        try
        {
            // What an operation gives back is listened to as well, with the object it came from as
            // its owner. An order without a member, or one whose object has gone, ends up in
            // `Touch`.
            if (self && order.member.operation)
                Know(Call(self, *order.member.operation), self);
            else if (self && order.member.property)
                Set(*self, *order.member.property);
            else
                Touch(order.to);
        }
        catch (const std::exception&)
        {
        }
        m_passed = outer;
        m_random = random;
        // The order began with a copy of this same state, so one step is skipped to keep the next
        // choice from starting on the numbers that the arguments came from.
        m_random.discard(1);
    }
    /// Gives the object that it gives back, if it is one.
    Ref<Counted> Call(Counted* self, const Operation& operation)
    {
        ArgumentBuffer store;
        void* arguments[ArgumentBuffer::c_max];
        for (std::size_t i = 0; i < operation.parameters.size(); ++i)
        {
            const Parameter& parameter = operation.parameters[i];
            arguments[i] = store.MakeParameter(*parameter.type);
            // A parameter that only carries a value out gets storage but no random content.
            if (parameter.passing != Passing::Out)
                Fill(*parameter.type, arguments[i]);
        }
        // A size of 0 means that there is no result. The storage stays raw until the call has
        // returned, as in `Read`.
        void* result = operation.result->size ? store.Make(*operation.result, false) : nullptr;
        operation.invoke(operation.isStatic ? nullptr : self, arguments, result);
        if (!result)
            return nullptr;
        store.MarkConstructed(result);
        return ReferenceAt(*operation.result, result);
    }
    void Touch(const Weak<Counted>& thing)
    {
        const Ref<PointerEvent> event = New<PointerEvent>();
        event->position = {640, 360};
        // The kinds run from 0 up to and including `Submit`. The object is looked up again for
        // each event, since the one before may have ended it.
        for (int count = 0; count < 4; ++count)
            EventSystem::Execute(ObjectOf(thing), EventKind(Below(std::size_t(EventKind::Submit) + 1)),
                                 *event);
    }
    void Set(Counted& self, const Property& property)
    {
        // A setter may take another type than the getter gives, so the value is made in the type
        // that is written.
        const Type& type = property.isField() ? *property.type : *property.written;
        ArgumentBuffer store;
        void* value = store.MakeParameter(type);
        Fill(type, value);
        if (property.isField())
            type.Assign(property.At(SelfOf(self)), value);
        else
            property.set(SelfOf(self), value);
    }
    void Fill(const Type& type, void* at)
    {
        // Mostly names that the fixture offers as assets, so that loading gets somewhere. They are
        // static because a `TextView` points into them after `Fill` has returned.
        static const std::string c_texts[] = {"spark.prefab",
                                              "hero_tpose.prefab",
                                              "sword.prefab",
                                              "a_body_skin.prefab",
                                              "stage.prefab",
                                              "number.prefab",
                                              "moves.controller",
                                              "Hand",
                                              "stand",
                                              "2_7"};
        // The 1 stands here twice and comes up in 2 of 7 draws. A bool is true for 2, 3 and 10,
        // that is 3 of 7, and an integer turns 0.1 into 0.
        constexpr float c_numbers[] = {0, 1, 1, 2, 3, 0.1f, 10};
        const auto number = [&] { return c_numbers[Below(std::size(c_numbers))]; };
        const std::string& text = c_texts[Below(std::size(c_texts))];
        switch (type.kind)
        {
        case Kind::Float:
            *static_cast<float*>(at) = number();
            break;
        case Kind::Double:
            *static_cast<double*>(at) = number();
            break;
        case Kind::Bool:
            *static_cast<bool*>(at) = number() > 1;
            break;
        case Kind::Text:
            *static_cast<std::string*>(at) = text;
            break;
        case Kind::TextView:
            *static_cast<std::string_view*>(at) = text;
            break;
        case Kind::OptionalText:
            *static_cast<std::optional<std::string>*>(at) = text;
            break;
        case Kind::Vector:
            for (std::size_t i = 0; i < type.size / sizeof(float); ++i)
                static_cast<float*>(at)[i] = number();
            break;
        case Kind::Reference:
        case Kind::Backward:
        case Kind::Pointer:
            // `m_passed` holds the object strongly, because a pointer or weak argument would not
            // keep it alive while the call runs.
            m_passed.push_back(Choose(type.classRecord()));
            Convert(Value(m_passed.back()), type, at);
            break;
        case Kind::List:
            // A list that can grow gets up to two more elements; then each element is filled,
            // including those that were there before.
            if (type.list->insert)
                for (std::size_t count = Below(3); count > 0; --count)
                    type.list->insert(at, 0);
            for (std::size_t i = 0; i < type.list->size(at); ++i)
                Fill(*type.element, type.list->at(at, i));
            break;
        case Kind::InPlace:
            Fill(*type.element, *static_cast<void**>(at));
            break;
        case Kind::Callback:
            // The null callback marks a listener that was passed as an argument, and `heard`
            // doesn't count it. The order's target stands in as its sender.
            static_cast<CallbackBase*>(at)->Add(type.callback->listener(
                New<Listener>(*this, m_order.to.get(),
                              m_things[0].it ? m_things[0].it->classRecord() : ClassOf<Counted>(), nullptr)));
            break;
        default:
            if (type.kind < Kind::Float)
                StoreInteger(type, at, static_cast<std::int64_t>(number()));
        }
    }
    Ref<Counted> Choose(const Class& kind)
    {
        std::vector<Counted*> fitting;
        for (const Thing& thing : m_things)
            if (thing.it && thing.it->classRecord().Is(kind))
                fitting.push_back(thing.it);
        return fitting.empty() ? nullptr : fitting[Below(fitting.size())];
    }

    // What it does when it is called.

    /// The call is about the sender and what it passes; an id may stand for that.
    void Meddle(const Class& kind, std::vector<Weak<Counted>> about, std::optional<std::int64_t> id)
    {
        constexpr int c_nested = 3;
        // Those that come in each frame, for the whole program, are to find most things still there.
        const bool isForAll = !about[0] && about.size() == 1 && !id;
        // Calls without sender, object or id go on in 1 of 50 cases, others in 1 of 3. The depth
        // stops repeated orders that set off the same callback again.
        if (m_depth == c_nested || m_isOver || Below(isForAll ? 50 : 3))
            return;
        ++m_depth;
        for (const Thing& thing : std::vector(m_things))
            if (thing.it == about[0])
                about.push_back(thing.owner);
        about.push_back(m_things[0].it);
        const Weak<Counted> victim = about[Below(about.size())];
        // Without an id the draw is 0 to 3. With one it is 0 to 5, where 4 and 5 reach the
        // default, so `*id` is read only when there is one.
        switch (Below(id ? 6 : 4))
        {
        case 0:
            DestroyNow(ObjectOf(victim));
            break;
        case 1:
            EndBy(victim);
            break;
        case 2:
            // Drops the strong references that stand for a script's variables, possibly the last
            // ones to the very sender.
            m_held.clear();
            break;
        case 3:
            if (m_order.to)
                CarryOut(Order(m_order));
            break;
        default:
            EndBy(kind, *id);
        }
        --m_depth;
    }
    /// `GMEntityManager.DeleteEntity` and its like: what ends a thing of that kind by its id.
    void EndBy(const Class& kind, std::int64_t id)
    {
        std::vector<const Operation*> fitting;
        // Either name may be the beginning of the other, so a class called `GMEntity` would match
        // `GMEntityManager`. Of their operations, static ones with a single four-byte integer fit.
        for (const Class* manager : Class::All())
            if (manager->name().starts_with(kind.name()) || kind.name().starts_with(manager->name()))
                for (const Operation& operation : manager->operations())
                    if (operation.isStatic && operation.parameters.size() == 1 &&
                        operation.parameters[0].type->kind == Kind::Integer &&
                        operation.parameters[0].type->size == 4)
                        fitting.push_back(&operation);
        if (fitting.empty())
            return;
        ArgumentBuffer store;
        const Operation& operation = *fitting[Below(fitting.size())];
        void* argument = store.Make(*operation.parameters[0].type);
        StoreInteger(*operation.parameters[0].type, argument, id);
        void* result = operation.result->size ? store.Make(*operation.result, false) : nullptr;
        try
        {
            operation.invoke(nullptr, &argument, result);
            store.MarkConstructed(result);
        }
        catch (const std::exception&)
        {
        }
    }
    static SceneObject* ObjectOf(const Weak<Counted>& thing)
    {
        if (!thing)
            return nullptr;
        if (auto* component = dynamic_cast<Component*>(thing.get()))
            return component->sceneObject();
        // For what is no component, the first of these properties that exists decides, even when
        // it holds null.
        for (const char* name : {"gameObject", "transform"})
            if (const Property* property = thing->classRecord().FindProperty(name);
                property && !property->isStatic)
            {
                const Ref<Counted> at = Read(*property, SelfOf(*thing));
                auto* transform = dynamic_cast<Transform*>(at.get());
                return transform ? transform->sceneObject() : dynamic_cast<SceneObject*>(at.get());
            }
        return dynamic_cast<SceneObject*>(thing.get());
    }
    /// `Clear`, `Reset`, `Dispose`, `Stop`: what ends a thing needs no argument.
    void EndBy(const Weak<Counted>& thing)
    {
        if (!thing)
            return;
        std::vector<Member> plain;
        // The name isn't looked at: any operation of the object without parameters may be drawn.
        // `m_order` stays as it is, so a later repeat still means the outer order.
        for (const Member& member : MembersOf(thing->classRecord()))
            if (member.operation && !member.operation->isStatic && member.operation->parameters.empty())
                plain.push_back(member);
        if (!plain.empty())
            CarryOut({thing, plain[Below(plain.size())], m_random});
    }

    std::minstd_rand m_random;
    std::vector<Ref<Counted>> m_held;
    // Nothing is ever taken out, so index 0 stays the main thing; entries of things that have gone
    // just turn empty.
    std::vector<Thing> m_things;
    std::vector<Ref<Counted>> m_passed; ///< with the order, as on a script's stack
    Order m_order;                      ///< being carried out
    int m_depth = 0;
    bool m_isOver = false;

public:
    /// What still listens to it hears nothing any more.
    void End() { m_isOver = true; }
};

/// What needs more than its fields before it calls anybody.
constexpr InUse c_widgets[] = {{"list", R"(
        local view = native.SceneObject('view', native.SceneObject.Find('canvas').transform)
        local scroll = view:AddComponent('XGUI::XScrollRect')
        local content = native.SceneObject('content', view.transform)
        scroll.content = content:AddComponent('RectTransform')
        local row = native.SceneObject('row', content.transform)
        row:AddComponent('RectTransform')
        local list = view:AddComponent('XGUI::XListView')
        list.template = row
        list.dataCount = 5
        wait()
        things = {list, scroll, content})",
                                ""}};

/// A listener may end anything: the program goes on, in no memory that has been freed.
class ListenersTest : public UITestOf<InUseTest>
{
protected:
    // Turned on by the test in the child process, so the ordinary set-up in the parent stays
    // plain.
    static inline bool s_isMeddling = false;
    using Maker = std::function<void(Meddler&)>;

    void Try(const std::string& name, int seed, const Maker& make)
    {
        static std::vector<std::unique_ptr<Meddler>> s_all; // their listeners may be left in statics
        // The test framework has already set the fixture up once, so it is taken down before each
        // new beginning.
        TearDown();
        SetUp(); // whatever it has ended, the next one begins in a fresh program
        // Written before anything can go wrong; the temporary stream closes at the end of the
        // statement, so the text is in the file even if the try crashes.
        std::ofstream(std::getenv("LAST_TRIED")) << name << ", " << seed;
        Meddler& meddler = *s_all.emplace_back(std::make_unique<Meddler>(seed));
        // The things come before the static callbacks, as a listener reads `m_things[0]` when it
        // is called.
        make(meddler);
        meddler.KnowStatics();
        // 15 rounds of 10 orders, each followed by a frame of 0.1 seconds: 150 orders over 1.5
        // seconds.
        for (int i = 0; i < 15; ++i)
        {
            for (int orders = 0; orders < 10; ++orders)
                meddler.GiveOrder();
            Step(0.1);
        }
        meddler.End();
    }
    void SetUp() override
    {
        UITestOf<InUseTest>::SetUp();
        if (!s_isMeddling)
            return;
        Log::SetSink([](Log::Level, std::string_view) {}); // it is told of it in thousands of lines
        Offer(files);
    }
    void TryInUse(const InUse& kind, int seed)
    {
        const auto make = [&](Meddler& meddler)
        {
            Make(kind);
            // These references carry the things over while the scripts let go of them. They end
            // with this function, and then `m_held` is the one the meddler has on the first thing.
            const std::vector<Ref<Counted>> things = Things();
            Lua("things, made, finish = nil");
            LuaState::Collect();
            LuaState::Tick(); // so that the scripts hold none of them
            meddler.Hold(things.empty() ? nullptr : things[0].get());
            for (const Ref<Counted>& thing : things)
                meddler.Know(thing, things[0]);
        };
        Try(kind.name, seed, make);
    }
    void TryClass(const Class& kind, int seed)
    {
        const auto make = [&](Meddler& meddler)
        {
            const Ref<SceneObject> object = SceneObject::Make("it", canvas->transform());
            object->SetActive(false); // until its fields are set, as with a template
            // Components that others may look for beside them on the same object.
            for (const char* beside : {"RectTransform", "Camera", "MeshFilter", "MeshRenderer"})
                object->AddComponent(beside);
            Ref<Counted> made;
            if (!kind.Is(ClassOf<Component>()))
                made = meddler.Make(kind);
            else if (!kind.isAbstract())
                made = object->AddComponent(kind);
            // A class of which nothing could be made still gets a try, with the object itself as
            // the main thing.
            meddler.Hold(made ? made.get() : object);
            meddler.Know(object, nullptr);
            for (const char* below :
                 {"XGUI::XScrollRect", "XGUI::XImage", "XGUI::XTextMesh", "XGUI::XButton"})
            {
                SceneObject* child = SceneObject::Make(below, object->transform());
                child->AddComponent(below);
                for (Component* component : child->components())
                    meddler.Know(component, object, Meddler::c_deepest);
                meddler.Know(child, object, Meddler::c_deepest);
            }
            for (const Transform* child : object->transform()->children())
                meddler.Furnish(*child->sceneObject()->components().back());
            // Comes after the children are known, so that its references find something to point
            // to.
            if (made)
                meddler.Furnish(*made);
            object->SetActive(true);
        };
        Try(std::string(kind.name()), seed, make);
    }
};
} // namespace

TEST_F(ListenersTest, MayEndAnything)
{
    // The 0 keeps a value that is already there. The child process starts the test anew with a
    // folder of its own, but inherits the variable and so writes where the parent will look.
    setenv("LAST_TRIED", (folder / "last").c_str(), 0); // the process that tries them has it from this one
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto tryAll = [this]
    {
        // Seeds of different runs don't overlap: 7 starts at 7001, and the longest loop ends at
        // 7040.
        const int first = 1000 * GTEST_FLAG_GET(random_seed) + 1; // --gtest_random_seed=7 tries others
        s_isMeddling = true;
        std::filesystem::current_path(folder.path()); // some write files by whatever name they get
        for (const std::span<const InUse> kinds : {std::span<const InUse>(c_inUse), {c_widgets}})
            for (const InUse& kind : kinds)
                for (int seed = first; seed < first + 40; ++seed)
                    TryInUse(kind, seed);
        std::size_t callbacks = 0;
        for (const Class* kind : Class::All())
        {
            callbacks += std::ranges::count_if(kind->properties(), &Meddler::IsCallback);
            // Managers call for all that they manage.
            const bool isManager =
                std::ranges::any_of(kind->properties(), [](const Property& property)
                                    { return property.isStatic && Meddler::IsCallback(property); });
            for (int seed = first; seed < first + (isManager ? 40 : 2); ++seed)
                TryClass(*kind, seed);
        }
        // `_Exit` runs no destructors, so the child's folder has to be removed by hand.
        std::filesystem::remove_all(folder.path());
        std::cerr << "Only " << Meddler::heard().size() << " of " << callbacks << " callbacks came";
        // The child gives 0 when at least a third of the callbacks came: with 300 of them, 100 are
        // enough and 99 give 1.
        std::_Exit(Meddler::heard().size() * 3 < callbacks);
    };
    // A crash, or any exit code but 0, fails here, and the file then tells which try to repeat.
    EXPECT_EXIT(tryAll(), testing::ExitedWithCode(0), "")
        << "The last one tried was " << *Files::ReadText(folder / "last");
    unsetenv("LAST_TRIED");
}
