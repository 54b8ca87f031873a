/*
 * Checks XFileUtility's reading of pictures, text and bundles from the package and the persistent
 * folder, and its masking of the first bytes of a file. The loaders return null on failure and
 * explain it in the error argument, while the byte functions throw or return nullopt. The tests
 * put the files in place first and then compare both the result and the error.
 */
#include "client/core/XFileUtility.h"

#include "engine/assets/TextAsset.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/rendering/textures/Sprite.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"
#include "tools/server/WebServer.h"

using testing::HasSubstr;

namespace
{
class XFileUtilityTest : public ClientTest
{
protected:
    // Starts with old text so that a successful call is seen to empty it.
    std::string error = "old";
};

TEST_F(XFileUtilityTest, ReadsThePackage)
{
    std::vector<Color32> pixels{{255, 0, 0, 255}, {0, 255, 0, 255}};
    WritePackage("a.png", Pictures::EncodePng(2, 1, pixels));
    // The three leading bytes are the UTF-8 byte order mark, which the script must not get back:
    // it returns "text" followed by 0, the length of the error.
    WritePackage("a.txt", "\xEF\xBB\xBFtext");
    WritePackage("a.bundle", BundleBytes({{"a.txt", "inside"}}));

    Ref<Sprite> sprite = XFileUtility::ReadStreamingImgEx("a.png", error);
    ASSERT_TRUE(sprite) << error;
    EXPECT_EQ(error, "");
    EXPECT_EQ(sprite->rect(), (Rect{0, 0, 2, 1}));
    EXPECT_EQ(sprite->pivot(), Vector2(0));
    // The second pixel was written as green, so this also shows that the columns are not swapped.
    EXPECT_EQ(XFileUtility::ReadStreamingTextureEx("a.png", error)->GetPixel(1, 0), (Color{0, 1, 0, 1}));
    EXPECT_EQ(XFileUtility::ReadStreamingAssetBundleEx("a.bundle", error)->Load<TextAsset>("a")->text(),
              "inside");
    LuaState::Set("folder", folder / "package");
    EXPECT_EQ(Lua("local text, error = native.XFileUtility.ReadStreamingFile(folder .. '/a.txt') return text "
                  ".. #error"),
              "text0");
    EXPECT_TRUE(XFileUtility::ExistResource(folder / "package/a.txt"));
}

TEST_F(XFileUtilityTest, WaitsForNoOtherMachine)
{
    WebServer server;
    server.Add("/a", [](const HttpRequest&) { return HttpReply{.body = "text"}; });
    // The second address has its scheme in capitals, so the check for web addresses must ignore
    // case. The server's empty request list proves that nothing was sent.
    for (const std::string& address : {server.address(), "HTTP" + server.address().substr(4)})
        EXPECT_FALSE(XFileUtility::ExistResource(address + "/a")) << address;
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(XFileUtilityTest, TellsWhyThereIsNothing)
{
    EXPECT_FALSE(XFileUtility::ExistResource("/none"));
    EXPECT_EQ(XFileUtility::ReadStreamingImgEx("", error), nullptr);
    EXPECT_EQ(error, "path is error");
    WritePackage("a.txt", "text");
    error.clear();
    EXPECT_EQ(XFileUtility::ReadStreamingTextureEx("a.txt", error), nullptr);
    EXPECT_NE(error, "");
    error.clear();
    EXPECT_EQ(XFileUtility::ReadStreamingAssetBundleEx("", error), nullptr);
    EXPECT_NE(error, "");

    std::string path = AssetManagement::AssetDefine::ExternalSDCardsPath() + "a.asset";
    EXPECT_EQ(XFileUtility::ReadPersistentAssetBundle("a.asset", error), nullptr);
    EXPECT_EQ(error, "file not exist!  " + path);
    WriteFile(path, "no bundle");
    EXPECT_EQ(XFileUtility::ReadPersistentAssetBundle("a.asset", error), nullptr);
    EXPECT_TRUE(error.ends_with(path) && error.size() > path.size()) << error;
    WriteFile(path, BundleBytes({{"a.txt", "saved"}}));
    EXPECT_TRUE(XFileUtility::ReadPersistentAssetBundle("a.asset", error));
    EXPECT_EQ(error, "");
}

TEST_F(XFileUtilityTest, MasksTheHeadOfAFile)
{
    std::string path = folder / "new/deep/a";
    // The length is given because the text holds a zero byte, at which a plain literal would end.
    const std::string bytes("abcdef\0g", 8);
    // The first offset bytes are XORed with the low byte of the key, and a key of 0 uses the
    // offset instead. With offset 3 and key 0, 'a' (0x61) is stored as 0x62; 0x1FF gives 0xFF and
    // -2 gives 0xFE. Offset 8 covers the whole text and offset 0 masks nothing.
    for (auto [offset, key, mask] : {std::tuple(3, 0, 3), {3, 0x1FF, 0xFF}, {8, -2, 0xFE}, {0, 5, 0}})
    {
        XFileUtility::WriteBytes(path, bytes, offset, key);
        std::string stored = *Files::ReadBytes(path);
        for (int i = 0; i < 8; ++i)
            EXPECT_EQ(stored[i], static_cast<char>(i < offset ? bytes[i] ^ mask : bytes[i]));
        EXPECT_EQ(XFileUtility::ReadBytes(path, offset, key), bytes);
    }
    // The text has 8 bytes, so 8 is the largest offset allowed. The refused writes must leave the
    // file as the last pass stored it, which was unmasked.
    for (int offset : {9, -1})
    {
        EXPECT_THROW(XFileUtility::WriteBytes(path, bytes, offset), std::out_of_range);
        EXPECT_THROW(XFileUtility::ReadBytes(path, offset), std::out_of_range);
    }
    EXPECT_EQ(*Files::ReadBytes(path), bytes);
    EXPECT_EQ(XFileUtility::ReadBytes(folder / "none", 0), std::nullopt);

    LuaState::Set("path", path);
    EXPECT_EQ(Lua("native.XFileUtility.WriteText(path, '中') return native.XFileUtility.ReadBytes(path, 0)"),
              "中");
    // The path names an existing file, so no folder can be made of it.
    EXPECT_THROW(XFileUtility::WriteText(path + "/below", ""), std::runtime_error);
}
} // namespace
