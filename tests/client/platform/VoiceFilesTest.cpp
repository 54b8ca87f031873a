/*
 * Converts sound between float samples, WAV bytes and audio clips, and checks the helpers that
 * scripts use for arrays, compression and signed queries. The expected numbers rest on a 44-byte
 * header followed by the samples. Damaged or oversized input has to end in an error, and sound
 * files may be read only from the game's data folders. The helpers of the fixture build files byte
 * by byte and read single numbers back out of them.
 */
#include "client/core/ClientSettings.h"
#include "client/platform/RuntimeRecordManager.h"
#include "client/platform/VoiceUtils.h"
#include "engine/io/Digest.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Fuzz.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
class VoiceFilesTest : public ClientTest
{
protected:
    // Saves through the recorder and returns the bytes of the file. The count is in frames, and -1
    // stands for the whole clip.
    static std::string Save(const AudioClip& clip, std::int32_t count = -1)
    {
        const std::string path = AssetManagement::AssetDefine::persistentDataPath() + "/a.wav";
        RuntimeRecordManager::Instance()->SaveToWav(clip, path, count);
        return *Files::ReadBytes(path);
    }
    // Copies the bytes instead of casting the pointer, since an offset in a string need not be
    // aligned for T. The number is read in the byte order of the machine, which has to be
    // little-endian as in WAV.
    template <class T>
    static T At(const std::string& bytes, std::size_t offset)
    {
        T number;
        std::memcpy(&number, bytes.data() + offset, sizeof number);
        return number;
    }
    /// A file with one channel and these data.
    static std::string Wav(std::int16_t bits, const std::string& data, std::int16_t code = 1)
    {
        // Starts from the header of an empty 16-bit file and overwrites the format code at 20, the
        // bits per sample at 34 and the data size at 40. The total size at 4 and the byte rate at
        // 28 stay as they were, so the reader must accept files in which these do not match.
        std::string bytes = VoiceFileHelper::ToWav(1, 8000, {});
        std::memcpy(&bytes[20], &code, 2);
        std::memcpy(&bytes[34], &bits, 2);
        const auto size = static_cast<std::uint32_t>(data.size());
        std::memcpy(&bytes[40], &size, 4);
        return bytes + data;
    }
};

TEST_F(VoiceFilesTest, WritesWhatWasRecorded)
{
    const AudioClip clip("", {1, 8000, std::vector<float>(80000, 0.5f)});
    // 12000 frames of one channel take 24000 bytes, and the header makes 24044. The size at 4
    // leaves out the first 8 bytes, giving 24036, and the byte rate is 8000 * 2 = 16000. The
    // sample 0.5 * 32767 = 16383.5 loses its fraction. A count beyond the clip, as in the last
    // case, saves just the 80000 frames there are.
    const std::string bytes = Save(clip, 12000);
    EXPECT_EQ(bytes.size(), 24044u);
    EXPECT_EQ(At<std::uint32_t>(bytes, 4), 24036u);
    EXPECT_EQ(At<std::uint32_t>(bytes, 28), 16000u);
    EXPECT_EQ(At<std::uint32_t>(bytes, 40), 24000u);
    EXPECT_EQ(At<std::int16_t>(bytes, 44), 16383);
    EXPECT_EQ(Save(clip).size(), 160044u);
    EXPECT_EQ(Save(clip, 1'000'000).size(), 160044u);

    // Two frames of two channels are four samples, so 44 + 8 = 52 bytes. Saving clamps what is out
    // of range: 2 becomes 32767 and -2 becomes -32768, while -1 is -32767. AudioClipToByte refuses
    // the same clip instead.
    const AudioClip edges("", {2, 8000, {1, -1, 2, -2, NAN, 0}});
    const std::string loud = Save(edges, 2);
    EXPECT_EQ(loud.size(), 52u);
    std::vector<int> samples;
    for (std::size_t at = 44; at < loud.size(); at += 2)
        samples.push_back(At<std::int16_t>(loud, at));
    EXPECT_THAT(samples, ElementsAre(32767, -32767, 32767, -32768));
    EXPECT_THROW(VoiceFileHelper::AudioClipToByte(edges), std::out_of_range);
}

TEST_F(VoiceFilesTest, ReadsAnyDepth)
{
    // 8-bit samples are unsigned around 128, so 0xc0 = 192 gives 64 / 128 = 0.5. In the 16-bit
    // case 0x8001 is -32767 and gives -1, and the odd fifth byte is dropped. In 24 bits 0x400000 /
    // 0x800000 is 0.5. The 32-bit data are read as an integer; as a float the same bytes would be
    // -2.
    const struct
    {
        std::int16_t bits;
        std::string data;
        std::vector<float> values;
    } cases[] = {{8, {'\x80', '\0', '\xc0'}, {0, -1, 0.5f}},
                 {16, {'\xff', '\x7f', '\x01', '\x80', '\x05'}, {1, -1}},
                 {24, {'\0', '\0', '\x40', '\0', '\0', '\x80'}, {0.5f, -1}},
                 {32, {'\0', '\0', '\0', '\xc0'}, {-0.5f}}};
    for (const auto& [bits, data, values] : cases)
    {
        Ref<AudioClip> clip = VoiceFileHelper::ByteToAudioClip(Wav(bits, data));
        EXPECT_EQ(std::vector<float>(clip->samples().begin(), clip->samples().end()), values) << bits;
    }
    // An unknown format code is logged, but the file is still read.
    VoiceFileHelper::ByteToAudioClip(Wav(16, "ab", 9));
    TakeLog("Unknown wav code format:9");

    const AudioClip stereo("", {2, 44100, {0.5f, -0.5f, 1, 0}});
    Ref<AudioClip> again = VoiceFileHelper::ByteToAudioClip(VoiceFileHelper::AudioClipToByte(stereo));
    EXPECT_EQ(again->frames(), 2);
    EXPECT_EQ(again->channels(), 2);
    EXPECT_NEAR(again->samples()[1], -0.5f, 0.0001f);
}

TEST_F(VoiceFilesTest, RefusesDamagedFiles)
{
    // The whole file has 48 bytes: the header and two samples. Cutting it anywhere, even inside
    // the samples, has to raise an error.
    const std::string whole = Wav(16, "abcd");
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_ANY_THROW(VoiceFileHelper::ByteToAudioClip(whole.substr(0, size))) << size;
    // The format's size, the channels, the rate, the bits and the size of the data.
    const std::pair<std::size_t, std::string> damages[] = {{16, "\xff\xff\xff\xff"},
                                                           {22, std::string(2, '\0')},
                                                           {24, std::string(4, '\0')},
                                                           {34, "\x0c"},
                                                           {40, "\xff\xff\xff\xff"}};
    for (const auto& [at, bytes] : damages)
    {
        std::string file = whole;
        EXPECT_ANY_THROW(VoiceFileHelper::ByteToAudioClip(file.replace(at, bytes.size(), bytes))) << at;
    }
    Fuzz("voice", {whole, Wav(24, "abcdef")}, &VoiceFileHelper::ByteToAudioClip);
}

TEST_F(VoiceFilesTest, ReadsOnlyFromTheGamesFolders)
{
    // "data-other" begins with the same letters as "data", so comparing the start of the text is
    // not enough. The paths with ".." begin inside the folder and leave it, so they have to be
    // resolved before the comparison.
    WriteFile(folder / "data/voice/a.wav", Wav(16, "abcd"));
    WriteFile(folder / "data-other/a.wav", Wav(16, "abcd"));
    EXPECT_TRUE(VoiceFileHelper::FileToAudioClip(folder / "data/voice/a.wav"));
    for (const char* path :
         {"data-other/a.wav", "data/../data-other/a.wav", "data/voice/../../data-other/a.wav"})
    {
        EXPECT_FALSE(VoiceFileHelper::FileToAudioClip(folder / path)) << path;
        TakeLog("Only sounds in the game's data folders");
    }
}

TEST_F(VoiceFilesTest, ServesScripts)
{
    // Values beyond one are clamped, and 0.5 becomes 16383. The output may be longer than the
    // input, and what lies behind stays as it was, here the 9. An output that is too short raises
    // an error.
    EXPECT_EQ(Lua("local out = native.VoiceUtils.ToShortArray({2, -2, 0.5}, {0, 0, 0, 9}) "
                  "return out[0] .. ' ' .. out[1] .. ' ' .. out[2] .. ' ' .. out[3]"),
              "32767 -32768 16383 9");
    EXPECT_THAT(LuaFails("native.VoiceUtils.ToShortArray({1, 2}, {0})"), HasSubstr("in: 2, out: 1"));
    // The last argument is the number of samples to convert. With 1, the second output keeps its 0
    // although there is an input for it.
    EXPECT_EQ(Lua("local out = native.VoiceUtils.ToFloatArray({32767, -32767}, {0, 0}, 1) "
                  "return out[0] .. ' ' .. out[1]"),
              "1.0 0.0");
    EXPECT_THAT(LuaFails("native.VoiceUtils.ToFloatArray({1}, {0, 0}, 2)"), HasSubstr("length: 2"));

    EXPECT_EQ(Lua("utils = native.VoiceUtils packed = utils.CompressByteToByte(('a'):rep(100000)) "
                  "return #packed < 100 and #utils.DecompressByteToByte(packed)"),
              "100000");
    EXPECT_EQ(Lua("return #utils.DecompressByteToByte(utils.CompressByteToByte(''))"), "0");
    // A packed text that is cut off and bytes that were never packed both raise an error, so a
    // script gets no partial result.
    LuaFails("utils.DecompressByteToByte(packed:sub(1, 30))");
    LuaFails("utils.DecompressByteToByte('no such thing')");
    // A few bytes that would fill the memory.
    LuaFails("utils.DecompressByteToByte(utils.CompressByteToByte(('a'):rep(70000000)))");
}

TEST_F(VoiceFilesTest, SignsTables)
{
    // Keys are sorted and empty values left out. Spaces and '=' are taken out of the values, even
    // an '=' written as %3D: '%3 D%3Dx' first loses its space and then both signs, which leaves x.
    // The value ' =' becomes empty that way and its key disappears. Other special characters are
    // percent-encoded, and a tab is kept as %09.
    const std::pair<const char*, const char*> cases[] = {
        {"{b = 2, a = 1, c = ''}", "a=1&b=2"},
        {"{a = 'x y=z', b = 'a&b', c = 'a.b-c_d', d = '\\u{5c0f}', e = '\\t'}",
         "a=xyz&b=a%26b&c=a.b-c_d&d=%E5%B0%8F&e=%09"},
        {"{a = ' =', b = '%3 D%3Dx'}", "b=x"}};
    // The signature is the MD5 of the query with the signing key behind it, and it is added as the
    // field 99. The key itself never appears in the result.
    for (const auto& [table, query] : cases)
        EXPECT_EQ(Lua(std::string("return native.VoiceUtils.GenServiceMessageVoice(") + table + ")"),
                  std::string(query) + "&99=" + Md5Hex(query + ClientSettings::Get().signingKey));
}
} // namespace
