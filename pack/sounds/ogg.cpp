/*
 * Turns samples into Ogg Vorbis bytes held in memory, either from a Wave or from a music file that
 * is decoded and encoded again. Music is decoded twice: the first pass finds its loudness, its
 * peak and where sound begins and ends, and the second encodes that stretch with one fixed gain.
 * Both ways feed an Encoder in parts, end it with an empty part and only then take its bytes.
 */
#include "pack/sounds/ogg.h"

#include <vorbis/vorbisenc.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <stdexcept>

#include "pack/sounds/loudness.h"

namespace zaro::pack {
namespace {

class Encoder {
 public:
  Encoder(int channels, long rate, float quality, float gain = 1) : channels_(channels), gain_(gain) {
    vorbis_info_init(&info_);
    if (vorbis_encode_init_vbr(&info_, channels, rate, quality) != 0) throw std::runtime_error("no Ogg encoder");
    vorbis_comment_init(&comment_);
    vorbis_analysis_init(&state_, &info_);
    vorbis_block_init(&state_, &block_);
    ogg_stream_init(&stream_, 1);
    ogg_packet head[3];
    vorbis_analysis_headerout(&state_, &comment_, &head[0], &head[1], &head[2]);
    for (auto& packet : head) ogg_stream_packetin(&stream_, &packet);
    // The headers are flushed onto pages of their own, as Vorbis wants the sound to begin on a
    // fresh page.
    write(true);
  }
  // Block and state go before info_, which the state still points to.
  ~Encoder() {
    ogg_stream_clear(&stream_);
    vorbis_block_clear(&block_);
    vorbis_dsp_clear(&state_);
    vorbis_comment_clear(&comment_);
    vorbis_info_clear(&info_);
  }

  // `samples[channel][i]`; a count of 0 ends the stream.
  void add(const float* const* samples, long count) {
    if (count) {
      // The library owns this room, so the gain is applied while copying and the caller's samples
      // stay as they were.
      float** room = vorbis_analysis_buffer(&state_, int(count));
      for (int c = 0; c < channels_; ++c)
        std::transform(samples[c], samples[c] + count, room[c], [this](float value) { return value * gain_; });
    }
    vorbis_analysis_wrote(&state_, int(count));
    // One part may complete no block or several, so this drains whatever is ready.
    while (vorbis_analysis_blockout(&state_, &block_) == 1) {
      vorbis_analysis(&block_, nullptr);
      vorbis_bitrate_addblock(&block_);
      for (ogg_packet packet; vorbis_bitrate_flushpacket(&state_, &packet);) ogg_stream_packetin(&stream_, &packet);
    }
    // Before the end only full pages are written; the last call also forces out a partly filled
    // one.
    write(count == 0);
  }
  std::string take() { return std::move(bytes_); }

 private:
  void write(bool all) {
    ogg_page page;
    while (all ? ogg_stream_flush(&stream_, &page) : ogg_stream_pageout(&stream_, &page)) {
      bytes_.append(reinterpret_cast<char*>(page.header), size_t(page.header_len));
      bytes_.append(reinterpret_cast<char*>(page.body), size_t(page.body_len));
    }
  }

  int channels_;
  float gain_;
  vorbis_info info_;
  vorbis_comment comment_;
  vorbis_dsp_state state_;
  vorbis_block block_;
  ogg_stream_state stream_;
  std::string bytes_;
};

}  // namespace

std::string encodeOgg(const Wave& wave) {
  constexpr float kQuality = 0.2f;
  constexpr size_t kStep = 4096;
  Encoder encoder(1, kSoundRate, kQuality);
  // The last part may be shorter: 10,000 samples go in as 4096, 4096 and 1808.
  for (size_t at = 0; at < wave.size(); at += kStep) {
    const float* samples = &wave[at];
    encoder.add(&samples, long(std::min(kStep, wave.size() - at)));
  }
  encoder.add(nullptr, 0);
  return encoder.take();
}

// Gives the file's samples in parts, beginning `from` seconds after its start, until `part` returns false.
static void decode(const std::filesystem::path& file, double from,
                   const std::function<bool(const vorbis_info&, float** samples, long count)>& part) {
  OggVorbis_File source;
  if (ov_fopen(file.c_str(), &source) != 0) throw std::runtime_error("not a piece of music: " + file.string());
  ov_time_seek(&source, from);
  float** samples;
  int stream;
  long count;
  while ((count = ov_read_float(&source, &samples, 4096, &stream)) > 0 && part(*ov_info(&source, -1), samples, count)) {
  }
  ov_clear(&source);
}

std::string readMusic(const std::filesystem::path& file, float loudness, float from) {
  constexpr float kQuality = 0.3f, kSilent = 0.006f, kPeak = 0.98f;
  std::optional<Loudness> measured;
  long read = 0, first = -1, last = 0;
  // Starting at kSilent keeps the division by peak below away from zero.
  float peak = kSilent;
  decode(file, from, [&](const vorbis_info& info, float** samples, long count) {
    if (!measured) measured.emplace(info.channels, info.rate);
    measured->add(samples, size_t(count));
    for (long i = 0; i < count; ++i, ++read) {
      for (int c = 0; c < info.channels; ++c) {
        float value = std::abs(samples[c][i]);
        if (value < kSilent) continue;
        peak = std::max(peak, value);
        if (first < 0) first = read;
        // first and last count samples per channel across all parts; last is one past the final
        // heard sample.
        last = read + 1;
      }
    }
    return true;
  });
  if (first < 0) throw std::runtime_error("a silent piece: " + file.string());
  // The smaller gain wins: raising -22 to -16 asks for about 2, but a peak of 0.7 allows only 0.98
  // / 0.7 = 1.4.
  float gain = std::min(std::pow(10.f, (loudness - float(measured->whole())) / 20), kPeak / peak);
  std::optional<Encoder> encoder;
  read = 0;
  decode(file, from, [&](const vorbis_info& info, float** samples, long count) {
    if (!encoder) encoder.emplace(info.channels, info.rate, kQuality, gain);
    // With first 5000 and last 9000, a part of 4096 starting at 4096 gives 904 to 4096, and the
    // next gives 0 to 808.
    long begin = std::clamp(first - read, 0L, count), end = std::clamp(last - read, 0L, count);
    std::vector<const float*> heard(samples, samples + info.channels);
    for (auto& channel : heard) channel += begin;
    // A part wholly outside the stretch must be skipped, since a count of 0 would end the stream.
    if (end > begin) encoder->add(heard.data(), end - begin);
    read += count;
    return read < last;
  });
  encoder->add(nullptr, 0);
  return encoder->take();
}

}  // namespace zaro::pack
