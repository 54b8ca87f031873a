#include "tests/client/Anything.h"

#include "tests/client/PackageAssets.h"

using AnythingTest = Anything::Test<PackageAssetsTest>;

TEST_F(AnythingTest, ScriptsSetAndCallWhatTheyLike)
{
    Log::SetSink([](Log::Level, std::string_view) {}); // they are told of it in hundreds of lines
    Offer({{"nothing.txt", "x"}});
    const std::vector<const Class*> classes = Anything::ClassesOf("client/scene");
    EXPECT_GT(classes.size(), 100u);
    for (const Class* record : classes)
        for (int seed = 1; seed < 3; ++seed)
            Play(*record, seed);
}
