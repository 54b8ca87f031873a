#include "engine/assets/AssetKinds.h"
#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/media/Sound.h"
#include "engine/media/VideoFile.h"
#include "engine/media/VideoPlayer.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/WebServer.h"

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace
{
/// Writes a video of so many pictures, 25 a second: red above, blue below, with a tone beside them.
class Recorder
{
public:
    explicit Recorder(const std::string& path)
    {
        avformat_alloc_output_context2(&m_file, nullptr, "mp4", path.c_str());
        m_video = Open(AV_CODEC_ID_MPEG4,
                       [](AVCodecContext& codec)
                       {
                           codec.width = 64;
                           codec.height = 48;
                           codec.pix_fmt = AV_PIX_FMT_YUV420P;
                           codec.time_base = {1, 25};
                           codec.framerate = {25, 1};
                           codec.bit_rate = 400000;
                       });
        m_sound = Open(AV_CODEC_ID_AAC,
                       [](AVCodecContext& codec)
                       {
                           codec.sample_rate = 44100;
                           codec.sample_fmt = AV_SAMPLE_FMT_FLTP;
                           codec.ch_layout = AV_CHANNEL_LAYOUT_MONO;
                           codec.time_base = {1, 44100};
                           codec.bit_rate = 64000;
                       });
        avio_open(&m_file->pb, path.c_str(), AVIO_FLAG_WRITE);
        EXPECT_GE(avformat_write_header(m_file, nullptr), 0);
    }

    void Write(int pictures)
    {
        int sample = 0;
        for (int i = 0; i < pictures; ++i)
        {
            AVFrame* frame = av_frame_alloc();
            frame->width = 64;
            frame->height = 48;
            frame->format = AV_PIX_FMT_YUV420P;
            frame->pts = i;
            av_frame_get_buffer(frame, 0);
            std::memset(frame->data[0], 90, std::size_t(frame->linesize[0]) * 48);
            for (int row = 0; row < 24; ++row)
            {
                std::memset(frame->data[1] + row * frame->linesize[1], row < 12 ? 90 : 240, 32);
                std::memset(frame->data[2] + row * frame->linesize[2], row < 12 ? 240 : 110, 32);
            }
            Send(m_video, frame);
            for (; sample < (i + 1) * 44100 / 25; sample += m_sound->frame_size)
                Send(m_sound, Tone(sample));
        }
        Send(m_video, nullptr);
        Send(m_sound, nullptr);
        av_write_trailer(m_file);
    }

    ~Recorder()
    {
        avio_closep(&m_file->pb);
        avcodec_free_context(&m_video);
        avcodec_free_context(&m_sound);
        avformat_free_context(m_file);
    }

private:
    AVCodecContext* Open(AVCodecID id, const std::function<void(AVCodecContext&)>& set)
    {
        const AVCodec* codec = avcodec_find_encoder(id);
        AVCodecContext* context = avcodec_alloc_context3(codec);
        set(*context);
        context->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        EXPECT_GE(avcodec_open2(context, codec, nullptr), 0);
        AVStream* stream = avformat_new_stream(m_file, nullptr);
        avcodec_parameters_from_context(stream->codecpar, context);
        stream->time_base = context->time_base;
        return context;
    }

    AVFrame* Tone(int from) const
    {
        AVFrame* frame = av_frame_alloc();
        frame->nb_samples = m_sound->frame_size;
        frame->format = AV_SAMPLE_FMT_FLTP;
        frame->ch_layout = AV_CHANNEL_LAYOUT_MONO;
        frame->sample_rate = 44100;
        frame->pts = from;
        av_frame_get_buffer(frame, 0);
        for (int i = 0; i < frame->nb_samples; ++i)
            reinterpret_cast<float*>(frame->data[0])[i] = 0.5f * std::sin(float(from + i) * 0.06f);
        return frame;
    }

    void Send(AVCodecContext* codec, AVFrame* frame)
    {
        avcodec_send_frame(codec, frame);
        av_frame_free(&frame);
        AVPacket* packet = av_packet_alloc();
        while (avcodec_receive_packet(codec, packet) >= 0)
        {
            packet->stream_index = codec == m_video ? 0 : 1;
            av_packet_rescale_ts(packet, codec->time_base, m_file->streams[packet->stream_index]->time_base);
            av_interleaved_write_frame(m_file, packet);
        }
        av_packet_free(&packet);
    }

    AVFormatContext* m_file = nullptr;
    AVCodecContext* m_video = nullptr;
    AVCodecContext* m_sound = nullptr;
};

float Loudest()
{
    float loudest = 0;
    for (float sample : Sound::mixed())
        loudest = std::max(loudest, std::abs(sample));
    return loudest;
}
} // namespace

class VideoTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        path = folder / "short.mp4";
        Recorder(path).Write(25);
        player = SceneObject::Make("player")->AddComponent<VideoPlayer>();
        player->onPrepared.Add([this](VideoPlayer*) { events += "prepared "; });
        player->onStarted.Add([this](VideoPlayer*) { events += "started "; });
        player->onEndReached.Add([this](VideoPlayer*) { events += "end "; });
        player->onError.Add(
            [this](VideoPlayer*, const std::string& text)
            {
                events += "error ";
                error = text;
            });
    }

    ScratchFolder folder;
    std::string path;
    VideoPlayer* player = nullptr;
    std::string events;
    std::string error;
};

TEST_F(VideoTest, StartsByItselfOnceItHasASource)
{
    Clock::setTimeScale(0.1);
    player->setAddress(path);
    EXPECT_EQ(events, "") << "events come with a frame";
    Steps(3);
    EXPECT_EQ(events, "prepared started ");
    EXPECT_EQ(player->width(), 64);
    EXPECT_EQ(player->height(), 48);
    EXPECT_NEAR(player->length(), 1, 0.1);
    ASSERT_TRUE(player->picture());
    EXPECT_GT(player->picture()->GetPixel(32, 40).r, 0.5f) << "red above";
    EXPECT_GT(player->picture()->GetPixel(32, 8).b, 0.5f) << "blue below";
    player->setAddress(path);
    Steps(45);
    EXPECT_TRUE(player->playing());
    EXPECT_NEAR(player->time(), 0.94, 0.03);
    Steps(6);
    EXPECT_EQ(events, "prepared started end ");
    EXPECT_FALSE(player->playing());

    player->loop = true;
    player->setEnabled(false);
    player->setEnabled(true);
    events.clear();
    Steps(160);
    EXPECT_EQ(events, "prepared started end end end ");
}

TEST_F(VideoTest, WaitsForPlayWhereScriptsCallIt)
{
    player->playOnActivation = false;
    player->Prepare();
    player->Play();
    EXPECT_FALSE(player->playing()) << "without a source";
    player->setAddress("file://" + path);
    Steps(3);
    EXPECT_EQ(events, "");
    player->Prepare();
    Steps(5);
    EXPECT_EQ(events, "prepared ");
    EXPECT_LT(Loudest(), 0.01f);
    player->Play();
    Steps(10);
    EXPECT_GT(Loudest(), 0.3f);
    player->Pause();
    double time = player->time();
    Steps(10);
    EXPECT_EQ(player->time(), time);
    EXPECT_LT(Loudest(), 0.01f);
    player->SetVolume(0, 0);
    player->Play();
    Steps(10);
    EXPECT_LT(Loudest(), 0.01f);
    EXPECT_GT(player->time(), time);
    EXPECT_EQ(events, "prepared started ");
    player->sceneObject()->SetActive(false);
    EXPECT_FALSE(player->playing());
    EXPECT_EQ(player->time(), 0);
}

TEST_F(VideoTest, DrawsIntoATextureOrBehindACamera)
{
    Ref<RenderTexture> texture = New<RenderTexture>(128, 72);
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    player->targetTexture = texture;
    player->setTargetCamera(camera);
    player->setAddress(path);
    Steps(20);
    EXPECT_GT(texture->writes, 5u);
    EXPECT_LT(texture->writes, 15u) << "only new pictures are drawn";
    EXPECT_TRUE(camera->backdrop);
    EXPECT_EQ(camera->backdrop, player->picture());
    player->setTargetCamera(nullptr);
    EXPECT_FALSE(camera->backdrop);
}

TEST_F(VideoTest, WhatIsNoVideoGivesAReason)
{
    std::string bytes = *Files::ReadBytes(path);
    std::string sound = folder / "text.mp4";
    ASSERT_TRUE(Files::Write(sound, std::string("no video at all")));
    std::string cut = folder / "cut.mp4";
    ASSERT_TRUE(Files::Write(cut, bytes.substr(0, bytes.size() / 2)));
    for (const std::string& address :
         {std::string(folder / "missing.mp4"), sound, cut, std::string("concat:a|b"), std::string("/")})
    {
        events.clear();
        error.clear();
        player->setAddress(address);
        Steps(3);
        EXPECT_EQ(events, "error ") << address;
        EXPECT_NE(error, "") << address;
        EXPECT_FALSE(player->playing());
    }
    player->setAddress(path);
    Steps(3);
    player->InjectError("the disk has gone");
    Step();
    EXPECT_EQ(error, "the disk has gone");
}

TEST_F(VideoTest, DamageInsideNeitherCrashesNorHangs)
{
    const std::string bytes = *Files::ReadBytes(path);
    std::atomic<bool> stop = false;
    for (std::size_t at = 0; at < bytes.size(); at += 1 + bytes.size() / 300)
    {
        std::string damaged = bytes;
        damaged[at] = char(~damaged[at]);
        auto file = VideoFile::Open({.address = {}, .bytes = std::make_shared<std::string>(damaged)}, stop);
        EXPECT_NE(bool(file), !file.error().empty());
        int parts = 0;
        for (bool more = bool(file); more && ++parts < 100;)
        {
            Result<VideoPart> part = (*file)->Read(0.25);
            more = part && !part->isLast;
        }
        EXPECT_LT(parts, 100) << at;
    }
}

TEST_F(VideoTest, ClipsComeOutOfContent)
{
    AssetObjects made;
    const AssetKind* kind = AssetKinds::Find("intro.mp4");
    kind->read({.name = "intro.mp4", .bytes = *Files::ReadBytes(path)})(made);
    auto* clip = dynamic_cast<VideoClip*>(made.at(0).get());
    EXPECT_EQ(clip->width(), 64);
    EXPECT_NEAR(clip->length(), 1, 0.1);
    player->setClip(clip);
    Steps(55);
    EXPECT_EQ(events, "prepared started end ");
    EXPECT_THROW(kind->read({.name = "intro.mp4", .bytes = "nothing"}), std::runtime_error);
}

TEST_F(VideoTest, PlaysFromTheWeb)
{
    WebServer server;
    server.AddFolder("/", folder.path());
    auto wait = [&](const std::string& event)
    {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (events.find(event) == std::string::npos && std::chrono::steady_clock::now() < end)
        {
            Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    };
    player->setAddress(server.address() + "/short.mp4");
    wait("end");
    EXPECT_EQ(events, "prepared started end ");
    player->setAddress(server.address() + "/missing.mp4");
    wait("error");
    EXPECT_THAT(error, testing::HasSubstr("404"));

    server.SetFault("/", {.stallAt = 500});
    player->setAddress(server.address() + "/short.mp4");
    Steps(5);
    player->setEnabled(false);
    auto start = std::chrono::steady_clock::now();
    Threads::Finish();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5)) << "nobody waits for it";
}
