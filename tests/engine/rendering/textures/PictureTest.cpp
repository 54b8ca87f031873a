/*
 * Takes pictures through encoding and decoding, and through the asset kind that turns their files
 * into textures and sprites. The first tests compare decoded pixels with a gradient and feed the
 * decoder damaged files, which must give an error instead of a crash. The later ones check
 * sampling, and then how the settings beside a file decide which objects are made, in which order,
 * and how their pixels and edges are treated.
 */
#include "engine/rendering/textures/Picture.h"

#include "engine/assets/AssetKinds.h"
#include "engine/rendering/textures/Sprite.h"
#include "tests/engine/rendering/RenderFixture.h"

#include <nlohmann/json.hpp>

namespace
{
// Red grows with x and green with y, so a picture that is mirrored or upside down can't pass for
// the right one. Alpha switches between 100 and 255 from column to column, which shows whether it
// survives.
std::vector<Color32> Gradient(int width, int height)
{
    std::vector<Color32> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels.push_back({std::uint8_t(x * 255 / width), std::uint8_t(y * 255 / height), 128,
                              std::uint8_t(x % 2 ? 255 : 100)});
    return pixels;
}

/// A PNG header that claims any size, with the rest missing.
std::string HeaderOf(std::uint32_t width, std::uint32_t height)
{
    std::string file = Pictures::EncodePng(1, 1, Gradient(1, 1));
    for (int i = 0; i < 4; ++i)
    {
        // In a PNG 8 bytes of signature, 4 of length and 4 of chunk name come first. The width
        // follows at 16 and the height at 20, both with the highest byte first.
        file[16 + i] = static_cast<char>(width >> (24 - 8 * i));
        file[20 + i] = static_cast<char>(height >> (24 - 8 * i));
    }
    return file;
}
} // namespace

TEST(PictureTest, GoesThroughBothKindsOfFilesTheRightWayUp)
{
    std::vector<Color32> pixels = Gradient(40, 30);
    Result<Picture> png = Pictures::Decode(Pictures::EncodePng(40, 30, pixels));
    ASSERT_TRUE(png) << png.error();
    EXPECT_EQ(png->width, 40);
    EXPECT_EQ(png->height, 30);
    EXPECT_TRUE(std::ranges::equal(png->pixels, pixels));

    std::string file = Pictures::EncodeJpg(40, 30, pixels);
    // Leaving the quality out means 75.
    EXPECT_EQ(file, Pictures::EncodeJpg(40, 30, pixels, 75));
    EXPECT_LT(Pictures::EncodeJpg(40, 30, pixels, 10).size(), file.size());
    Result<Picture> jpg = Pictures::Decode(file);
    ASSERT_TRUE(jpg) << jpg.error();
    // JPEG loses detail, so colours may be off by 16, while a picture upside down would be off by
    // up to 246 in green. Alpha is left out, as JPEG has none.
    for (std::size_t i = 0; i < pixels.size(); i += 37)
    {
        EXPECT_NEAR(jpg->pixels[i].r, pixels[i].r, 16);
        EXPECT_NEAR(jpg->pixels[i].g, pixels[i].g, 16);
    }
}

TEST(PictureTest, DamagedFilesGiveAReason)
{
    std::string png = Pictures::EncodePng(40, 30, Gradient(40, 30)),
                jpg = Pictures::EncodeJpg(40, 30, Gradient(40, 30));
    EXPECT_FALSE(Pictures::Decode(std::string()));
    EXPECT_FALSE(Pictures::Decode(std::string("GIF89a")));
    // Each file is cut at many lengths, and every cut must give a reason. With flipped bits a
    // picture may still come out, so there the result is not checked.
    for (const std::string& whole : {png, jpg})
    {
        for (std::size_t length = 1; length < whole.size(); length += 7)
        {
            Result<Picture> cut = Pictures::Decode(whole.substr(0, length));
            EXPECT_NE(cut.error(), "") << length;
        }
        for (std::size_t at = 0; at < whole.size(); at += 3)
        {
            std::string broken = whole;
            broken[at] ^= 0x55;
            (void)Pictures::Decode(broken).error(); // whatever comes of it, no crash
        }
    }
    struct
    {
        // The sides must be multiplied in more than 32 bits: 100,000 x 100,000 is 10,000,000,000.
        std::uint32_t width, height;
    } cases[] = {{0x7FFFFFFF, 1}, {100'000, 100'000}, {8192, 8192}, {8000, 4000}};
    for (auto& size : cases)
        EXPECT_FALSE(Pictures::Decode(HeaderOf(size.width, size.height))) << size.width;
    // After the two bytes of the frame marker come two of length and one of precision, so height
    // and width start at 5. FD E8 is 65000. The size has to be refused before memory is taken for
    // it.
    jpg.replace(jpg.find("\xFF\xC0") + 5, 4, "\xFD\xE8\xFD\xE8");
    EXPECT_EQ(Pictures::Decode(jpg).error(),
              "The picture claims to have 65000 x 65000 pixels, which is too large");
}

TEST(PictureTest, TexturesSampleBetweenTheirPixels)
{
    Texture texture(2, 2);
    texture.SetPixel(0, 0, c_black);
    texture.SetPixel(1, 0, {1, 0, 0, 1});
    texture.SetPixel(0, 1, {0, 0.5f, 0, 1});
    // As a plain index this would be 9 * 2 + 9 = 27 in a list of four pixels, so it has to be
    // ignored.
    texture.SetPixel(9, 9, c_white); // outside
    // Rows follow one another, so pixel (0, 1) is number 1 * 2 + 0 = 2, and 0.5 * 255 = 127.5
    // becomes 128.
    EXPECT_EQ(texture.pixels()[2].g, 128) << "the nearest byte, ties to even";
    EXPECT_NEAR(texture.GetPixelBilinear(0.5f, 0.25f).r, 0.5f, 1e-3f);
    EXPECT_EQ(texture.GetPixelBilinear(0, 0), c_black);
    EXPECT_THROW(Texture(0, 5), std::invalid_argument);
}

TEST(PictureTest, AnswersAsWhatItWasAuthoredFor)
{
    const AssetKind* kind = AssetKinds::Find("icon.png");
    ASSERT_TRUE(kind);
    for (bool isSprite : {true, false})
    {
        AssetFile file{.name = "icon.png", .bytes = Pictures::EncodePng(64, 32, Gradient(64, 32))};
        file.settings = std::make_shared<const nlohmann::json>(
            nlohmann::json{{"isSprite", isSprite}, {"border", {1, 2, 3, 4}}, {"pixelsPerUnit", 32}});
        AssetObjects made;
        kind->read(file)(made);
        // Both objects are made in either case. The setting only decides which comes first.
        ASSERT_EQ(made.size(), 2u);
        EXPECT_EQ(dynamic_cast<Sprite*>(made[0].get()) != nullptr, isSprite);
        auto* sprite = dynamic_cast<Sprite*>(made[isSprite ? 0 : 1].get());
        EXPECT_EQ(sprite->name(), "icon");
        EXPECT_EQ(sprite->border(), Vector4(1, 2, 3, 4));
        EXPECT_EQ(sprite->bounds().size(), Vector3(2, 1, 0));
        // The border counts pixels from the left, bottom, right and top, so the inner part ends at
        // 64 - 3 = 61 and 32 - 4 = 28.
        EXPECT_EQ(sprite->innerUv(), Vector4(1 / 64.0f, 2 / 32.0f, 61 / 64.0f, 28 / 32.0f));
    }
}

TEST(PictureTest, SpritesHaveCleanEdges)
{
    const AssetKind* kind = AssetKinds::Find("icon.png");
    const std::vector<Color32> column{{200, 100, 0, 255}, {0, 0, 0, 0}, {0, 0, 0, 0}, {0, 0, 0, 0}};
    const auto made = [&](const char* settings)
    {
        AssetFile file{.name = "icon.png", .bytes = Pictures::EncodePng(1, 4, column)};
        file.settings = std::make_shared<const nlohmann::json>(nlohmann::json::parse(settings));
        // The file is packed first and read from the packed bytes, as both steps have a part in
        // what a game gets.
        file.bytes = kind->pack(file);
        AssetObjects objects;
        kind->read(file)(objects);
        auto* sprite = dynamic_cast<Sprite*>(objects[0].get());
        return Ref<Texture>(sprite ? sprite->texture() : static_cast<Texture*>(objects[0].get()));
    };
    const Ref<Texture> icon = made(R"({"isSprite": true})");
    // Scaling mixes neighbours. Halfway between (200, 100, 0) and a clear black the colour would
    // be (100, 50, 0), so clear pixels beside the shape take its colour and keep an alpha of 0.
    EXPECT_EQ(icon->pixels()[1], (Color32{200, 100, 0, 0})) << "no dark rim where it is scaled";
    EXPECT_EQ(icon->wrapMode, TextureWrap::Clamp) << "its upper edge does not shine through below";
    EXPECT_EQ(made(R"({"isSprite": true, "wrapMode": "Repeat"})")->wrapMode, TextureWrap::Repeat);
    const Ref<Texture> mask = made("{}");
    EXPECT_EQ(mask->pixels()[1], column[1]) << "clear pixels of a mask may have a meaning";
    EXPECT_EQ(mask->wrapMode, TextureWrap::Repeat);
}
