/*
 * Checks how references behave when their objects end. Scene objects end when destroyed, and every
 * reference to them then reads as none. Counted objects end with their last reference, always on
 * the main thread, even if that reference was dropped elsewhere. Plain and Part record their end
 * so that the tests can tell when and where it came.
 */
#include "engine/io/Threads.h"
#include "tests/support/Fixture.h"

namespace
{
/// Tells where it ended, and looks at itself meanwhile.
class Plain : public Counted
{
public:
    explicit Plain(std::string& log) : m_log(log) {}
    ~Plain() override
    {
        // A reference taken during the end must read as none. If it held the object, dropping it
        // would start the end a second time.
        Ref<Plain> self(this);
        m_log += self ? "alive" : MainThread::IsCurrent() ? "main" : "elsewhere";
    }

private:
    std::string& m_log;
};
} // namespace

class ReferenceTest : public FrameTest
{
protected:
    std::string log;
};

TEST_F(ReferenceTest, ReadsAsNoneFromTheEndOn)
{
    SceneObject* object = SceneObject::Make("a");
    Ref<SceneObject> ref(object), same(ref);
    Ref<Transform> transform(object->transform());
    // The order and the hash of a key must not change when its object ends, or the maps could no
    // longer find the other entries.
    std::map<Ref<SceneObject>, int> sorted{
        {ref, 1}, {SceneObject::Make("b"), 2}, {SceneObject::Make("c"), 3}};
    std::unordered_map<Ref<SceneObject>, int> hashed(sorted.begin(), sorted.end());
    DestroyNow(object);
    EXPECT_FALSE(ref || same || transform);
    EXPECT_EQ(ref, nullptr);
    EXPECT_EQ(ref, same);
    // Maps with dead keys still find the living, and can drop the dead.
    for (const char* name : {"b", "c"})
        EXPECT_TRUE(sorted.contains(Scenes::FindObject(name)) && hashed.contains(Scenes::FindObject(name)));
    EXPECT_EQ(std::erase_if(sorted, [](auto& entry) { return !entry.first; }), 1u);
    EXPECT_EQ(std::erase_if(hashed, [](auto& entry) { return !entry.first; }), 1u);
}

TEST_F(ReferenceTest, PlainObjectsGoWithTheLastReference)
{
    Ref<Plain> first = New<Plain>(log), second = first;
    Weak<Plain> weak(first);
    first = nullptr;
    // The reference from Lock is gone after this line, so second is again the only one.
    EXPECT_TRUE(weak.Lock());
    second = nullptr;
    EXPECT_FALSE(weak || weak.Lock());
    EXPECT_EQ(log, "main");
}

TEST_F(ReferenceTest, ObjectsDroppedElsewhereEndOnTheMainThread)
{
    for (int i = 0; i < 50; ++i)
    {
        Ref<Plain> object = New<Plain>(log);
        Weak<Plain> weak(object);
        // The last reference may go on either side.
        Threads::Job job = Threads::Run(
            [held = std::move(object), weak]() mutable
            {
                held = nullptr;
                Ref<Plain> again = weak.Lock();
            });
        // This may hold the object for a moment while the other thread lets go, and the other way
        // round; fifty rounds give both sides a chance to be last.
        weak.Lock();
        job.Wait();
        Step();
        EXPECT_FALSE(weak.Lock());
        // Exactly one entry a round: the object ended once, on the main thread. The exchange
        // empties the log for the next round.
        EXPECT_EQ(std::exchange(log, {}), "main");
    }
}

TEST_F(ReferenceTest, AListenerMayDropTheObjectThatCallsIt)
{
    struct Part : Counted
    {
        explicit Part(bool& ended) : hasEnded(ended) {}
        ~Part() override { hasEnded = true; }
        void Arrive()
        {
            // The listener may drop the last reference to this object, so its memory must last
            // beyond the call for the line below.
            onArrive();
            count = 7; // the code at work goes on in its object
        }
        bool& hasEnded;
        int count = 0;
        Action<> onArrive;
    };
    bool hasEnded = false;
    Ref<Part> part = New<Part>(hasEnded);
    const Weak<Part> seen = part;
    part->onArrive = [&] { part = nullptr; };
    part->Arrive();
    // For weak references the object is gone at once, while its destructor waits for the next
    // frame.
    EXPECT_TRUE(seen.isGone());
    EXPECT_FALSE(hasEnded);
    Step();
    EXPECT_TRUE(hasEnded);
}
