/*
 * Feeds altered input to the readers of bundles, prefabs, JSON records and Lua chunks, which must
 * get through any bytes without a crash. Each test gives Fuzz a name, some valid seeds and a
 * function to run on an input; an input that is refused counts as handled. Where checksums or a
 * strict writer would stop most inputs early, the test rebuilds the bundle around them so that the
 * deeper code is reached. Objects are unloaded after each input, and a frame is run now and then
 * to free them.
 */
#include "tests/support/Fuzz.h"

#include "engine/assets/BundleFormat.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/JsonRecord.h"
#include "engine/io/Digest.h"
#include "tests/engine/assets/Samples.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

namespace
{
/// Outside input in all its forms: downloaded bundles, what lies in them, replies, scripts.
struct FuzzTest : FrameTest
{
    void SetUp() override
    {
        FrameTest::SetUp();
        Log::SetSink([](Log::Level, std::string_view) {}); // faults may be logged
    }

    /// Frees what ended.
    void Clean()
    {
        // Running a frame for each input would cost time, and never running one would let ended
        // objects pile up, so it is done on every 50th call.
        if (++m_runs % 50 == 0)
            Frame::Run(0);
    }

    // References count from zero: "A[1]:[1]" is the second child named A and its second Signpost.
    // The catalogue it names has to lie in an open bundle or in the same one.
    static constexpr const char* c_template = R"({"tag": "x", "layer": "UI", "position": [1, 2, 3],
        "components": [{"type": "Signpost", "enabled": false, "fields": {
            "next": {"ref": "A[1]:[1]"}, "anything": {"ref": "A:Transform"}, "m_label": "in", "mask": ["UI"],
            "catalogue": {"asset": "b.catalogue"}, "all": [{"ref": "A[1]"}, null],
            "onTurn": [{"target": {"ref": ""}, "operation": "SetActive", "number": 1}]}}],
        "children": [{"name": "A"}, {"name": "A", "components": [{"type": "Signpost"}, {"type": "Signpost"}]}]})";
    // Holds a value for many kinds of field, among them a number beyond 32 bits, a number as a
    // key, which JSON can only write as text, and "Infinity", for which JSON has no number.
    static constexpr const char* c_record =
        R"({"title": "t", "count": 3, "prices": [{"gold": 1, "note": "n"}],
        "stock": {"a": 1}, "byNumber": {"5": 0.5}, "season": 1, "remark": null, "ratio": 1e-3, "total": -9000000000,
        "tag": 1, "place": [1, 2, 3], "color": [1, 1, 1], "curve": [[0, 1, 0, 0], [1, 2, "Infinity", 0]],
        "steps": {"text": "x", "next": {"type": "LongStage", "fields": {"seconds": 3}}}})";

private:
    int m_runs = 0;
};

TEST_F(FuzzTest, Bundles)
{
    std::string seed =
        BundleBytes({{"a.prefab", c_template}, {"b.catalogue", c_record}, {"c.txt", std::string(300, 'c')}});
    // The scene gets a bundle of its own, since a bundle of scenes may hold no other assets.
    Fuzz("bundle", {seed, BundleBytes({{"a.scene", R"({"objects": [{"name": "x"}]})"}})},
         [&](const std::string& input)
         {
             auto load = [](const std::string& bytes)
             {
                 if (Result<Ref<Bundle>> bundle = Bundle::OpenBytes(bytes))
                 {
                     (*bundle)->LoadAll();
                     (*bundle)->Unload(true);
                 }
             };
             load(input);
             // Most damage stops at the checksums, so put them right and try again.
             std::size_t start = BundleFormat::c_indexStart;
             // The length of the index is read from the 8 bytes before its start, so a shorter
             // input would be read past its end.
             if (input.size() < start)
                 return;
             std::uint32_t length;
             std::memcpy(&length, input.data() + start - 8, 4);
             // A damaged length may be far larger than the input. Cutting it to what is left keeps
             // both substr calls in range.
             length = std::min<std::uint32_t>(length, input.size() - start);
             Result<BundleFormat::Index> index =
                 BundleFormat::ReadIndex(std::string_view(input).substr(start, length));
             if (!index)
                 return;
             std::string assets = input.substr(start + length);
             // Offset and size come from the input. The offset is compared first and the size then
             // with what remains, because their sum could overflow. Entries that reach outside
             // keep their checksum.
             for (BundleFormat::Entry& entry : index->entries)
                 if (entry.offset <= assets.size() && entry.packedSize <= assets.size() - entry.offset)
                     entry.checksum = Crc32(std::string_view(assets).substr(entry.offset, entry.packedSize));
             load(BundleFormat::Assemble(*index, assets));
             Clean();
         });
}

TEST_F(FuzzTest, Templates)
{
    // Stays open throughout, so that the template's reference to b.catalogue can be resolved.
    Ref<Bundle> others = OpenBundle({{"b.catalogue", "{}"}});
    Fuzz("template", {c_template, "{}"},
         [&](const std::string& input)
         {
             BundleWriter writer;
             writer.Add("x", "a.prefab", input); // the strict reader
             (void)writer.Write("x");
             // Builds the bundle by hand around the same input, since the writer refuses faulty
             // text and the reader inside Bundle would never see it.
             BundleFormat::Index index{.path = "x", .classes = {"SceneObject"}};
             std::string bytes = BundleFormat::WriteHead({}) + input;
             auto size = static_cast<std::uint32_t>(bytes.size());
             index.entries.push_back({"a.prefab", {0}, 0, size, size, Crc32(bytes)});
             // The result is used unchecked: the input is only the content of the asset, and
             // index, size and checksum are right for any content.
             Ref<Bundle> bundle = *Bundle::OpenBytes(BundleFormat::Assemble(index, bytes));
             if (auto* object = bundle->Load<SceneObject>("a"))
                 DestroyNow(Instantiate(object));
             bundle->Unload(true);
             Clean();
         });
}

TEST_F(FuzzTest, Records)
{
    Fuzz("record", {c_record, R"({"other": {"title": "inner"}})"},
         [](const std::string& input)
         {
             if (Result<Ref<Catalogue>> read = FromJson<Catalogue>(input))
             {
                 // The first output is compared with the second, not with the input, because the
                 // same value may be written in several ways.
                 std::string text = ToJson(**read);
                 Result<Ref<Catalogue>> again = FromJson<Catalogue>(text);
                 if (!again || ToJson(**again) != text)
                 {
                     ADD_FAILURE() << "does not read back: " << input;
                     // Ends the process at once, after the input has been reported.
                     std::abort();
                 }
             }
         });
}

TEST_F(FuzzTest, Chunks)
{
    Fuzz("chunk",
         {"local a <const> = 1", "for i = 1, 3 do t[i] = function(...) return ... end end goto x ::x::",
          "\xEF\xBB\xBFreturn {a = 0x1p4, [2] = 'x\\u{20AC}', \"\\065\"} -- [[ ]]", "\x1bLuaS"},
         [](const std::string& input)
         {
             // Reads it all, runs nothing of it.
             std::size_t start = input.starts_with("\xEF\xBB\xBF") ? 3 : 0;
             std::string source = input;
             // The inserted statement makes the chunk return before its first own statement, yet
             // Lua must still parse the whole. It goes behind a byte order mark, which counts only
             // at the very start, and is left out for binary chunks, which are known by their
             // first byte.
             if (!source.starts_with('\x1b'))
                 source.insert(start, "do return end ");
             LuaState::Run(source, "=fuzz");
         });
}
} // namespace
