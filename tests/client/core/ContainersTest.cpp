/*
 * Checks two containers: a dictionary that keeps its keys in an order of their own, and pools that
 * hand out used elements again. The dictionary is looked at through its key list and through
 * access by key and by place. The pools are looked at through their counts, through the identity
 * of what they hand out and through a number that the callbacks change. The tests go step by step,
 * and each expectation rests on the calls before it.
 */
#include "client/core/DictionaryExt.h"
#include "client/core/ObjectPool.h"
#include "tests/support/Fixture.h"

using testing::ElementsAre;

namespace
{
using Numbers = DictionaryExt<int, std::string>;

TEST(DictionaryExtTest, KeepsTheOrderOfArrival)
{
    Numbers numbers;
    for (int key : {5, 1, 3})
        numbers.Set(key, std::to_string(key));
    // Setting a key that is there changes its value and leaves its place alone.
    numbers.Set(1, "one");
    EXPECT_THAT(numbers.mList, ElementsAre(5, 1, 3));
    EXPECT_EQ(numbers[1], "one");

    numbers.Sort();
    EXPECT_THAT(numbers.mList, ElementsAre(1, 3, 5));
    numbers.Sort(std::greater<>());
    EXPECT_THAT(numbers.mList, ElementsAre(5, 3, 1));
    // Start and count: only the two keys from place 1 are sorted, so 5, 3, 1 becomes 5, 1, 3. In
    // the next call place 2 and two keys would reach beyond the three there are, and it throws.
    numbers.Sort(1, 2, std::less<>());
    EXPECT_THAT(numbers.mList, ElementsAre(5, 1, 3));
    EXPECT_THROW(numbers.Sort(2, 2, std::less<>()), std::out_of_range);
    EXPECT_EQ(numbers.GetValue(1), "one");

    // The key is passed as a reference into the very list that shrinks. `Remove` must be done with
    // it before the list moves, or it would go on with another key.
    EXPECT_TRUE(numbers.Remove(numbers.mList[0]));
    EXPECT_FALSE(numbers.Remove(5));
    // Only 1 and 3 are left, so place 2 is one past the end. Removal reports that with false and
    // does not throw.
    EXPECT_FALSE(numbers.RemoveAt(2));
    EXPECT_TRUE(numbers.RemoveAt(0));
    EXPECT_THAT(numbers.mList, ElementsAre(3));
    EXPECT_FALSE(numbers.ContainsKey(1));

    numbers.Clear();
    numbers.Add(7, "seven");
    EXPECT_THAT(numbers.mList, ElementsAre(7));
    // Unlike `Set`, `Add` refuses a key that is there, and neither the list nor the value may have
    // changed by then.
    EXPECT_THROW(numbers.Add(7, "again"), std::invalid_argument);
    EXPECT_THAT(numbers.mList, ElementsAre(7));
    EXPECT_EQ(numbers[7], "seven");
}

TEST(DictionaryExtTest, LooksUpByPlace)
{
    // The number is room to reserve and makes no entries, so after one `Add` place 1 is still
    // empty.
    Numbers numbers(16);
    numbers.Add(0, "zero");
    int key = 9;
    std::string value = "old";
    // A failed try overwrites its output with the default, so no old value is mistaken for an
    // answer.
    EXPECT_FALSE(numbers.GetTryKey(1, key));
    EXPECT_EQ(key, 0);
    EXPECT_FALSE(numbers.GetTryValue(-1, value));
    EXPECT_EQ(value, "");
    EXPECT_TRUE(numbers.GetTryValue(0, value)); // a number is there even when it is 0
    EXPECT_EQ(value, "zero");
    EXPECT_THROW(numbers.GetValueSafe(1), std::out_of_range);
    EXPECT_THROW(numbers.GetKey(-1), std::out_of_range);

    DictionaryExt<Ref<Counted>, int> objects;
    // An entry whose key is null takes a place but counts as missing when it is looked up by
    // place. `GetValueSafe` gives the default here, while it throws for a place that does not
    // exist.
    objects.Add(nullptr, 1);
    int found = 5;
    EXPECT_FALSE(objects.GetTryValue(0, found)); // a reference to nothing is no key
    EXPECT_EQ(objects.GetValueSafe(0), 0);
    EXPECT_FALSE(objects.RemoveAt(0));
}

struct Plain
{
    int value = 0;
};

class Held : public Counted
{
public:
    int value = 0;
};

class ObjectPoolTest : public FrameTest
{
};

TEST_F(ObjectPoolTest, HandsOutWhatCameBackLast)
{
    // Getting adds 1 and releasing adds 10, so the value tells which callbacks an element went
    // through.
    ObjectPool<Plain> pool([](Plain& plain) { plain.value += 1; }, [](Plain& plain) { plain.value += 10; });
    EXPECT_EQ(ObjectPoolStatic::s_AllObjectPool().back(), &pool);
    auto counts = [&] { return std::array{pool.countAll(), pool.countActive(), pool.countInactive()}; };
    Plain *a = pool.Get(), *b = pool.Get(), *c = pool.Get();
    EXPECT_THAT(counts(), ElementsAre(3, 3, 0));
    pool.Release(a);
    pool.Release(b);
    EXPECT_THAT(counts(), ElementsAre(3, 1, 2));
    EXPECT_EQ(b->value, 11);

    // However deep it lies: nobody else may get it a second time.
    pool.Release(a);
    EXPECT_EQ(TakeLog("already released"),
              "Internal error. Trying to destroy object that is already released to pool.");
    // The last one released comes first. `a` lies beneath `b`, so the refused second release had
    // to be noticed below the top.
    EXPECT_EQ(pool.Get(), b);
    EXPECT_EQ(pool.Get(), a);
    // 1 for the first time out, 10 for coming back and 1 for going out again. The refused release
    // added nothing.
    EXPECT_EQ(a->value, 12);

    for (Plain* plain : {a, b, c})
        pool.Release(plain);
    pool.ClearAll();
    // Clearing drops the idle elements but not the count of those ever made, so all three count as
    // active again. The next one is new: its value is 1.
    EXPECT_THAT(counts(), ElementsAre(3, 3, 0));
    EXPECT_EQ(pool.Get()->value, 1);
}

TEST_F(ObjectPoolTest, CountedElementsCanBeReferredTo)
{
    // The reference keeps the element alive after the pool has let go of it.
    Ref<Held> held = Pool<Held>::Get();
    held->value = 5;
    Pool<Held>::Release(held);
    Pool<Held>::s_ObjectPool().ClearAll();
    EXPECT_EQ(held->value, 5);
}

TEST_F(ObjectPoolTest, ContainersComeBackEmpty)
{
    std::vector<int>* first;
    {
        // The list goes back to its pool at the end of this block. The same address below proves
        // that it is used again, and it must have lost its 100 numbers.
        PooledList<int> list;
        list->assign(100, 1);
        first = &*list;
    }
    PooledList<int> again;
    EXPECT_EQ(&*again, first);
    EXPECT_TRUE(again->empty());

    auto* dictionary = DictionaryPool<int, int>::Get();
    (*dictionary)[1] = 1;
    DictionaryPool<int, int>::Release(dictionary);
    EXPECT_EQ((DictionaryPool<int, int>::Get()->size()), 0u);
}
} // namespace
