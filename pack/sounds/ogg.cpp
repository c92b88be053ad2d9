#include "pack/sounds/ogg.h"

#include <vorbis/vorbisenc.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <stdexcept>

#include "pack/output.h"

namespace zaro::pack {
namespace {

class Encoder {
 public:
  Encoder(int channels, long rate, float quality) : channels_(channels) {
    vorbis_info_init(&info_);
    if (vorbis_encode_init_vbr(&info_, channels, rate, quality) != 0) throw std::runtime_error("no Ogg encoder");
    vorbis_comment_init(&comment_);
    vorbis_analysis_init(&state_, &info_);
    vorbis_block_init(&state_, &block_);
    ogg_stream_init(&stream_, 1);
    ogg_packet head[3];
    vorbis_analysis_headerout(&state_, &comment_, &head[0], &head[1], &head[2]);
    for (auto& packet : head) ogg_stream_packetin(&stream_, &packet);
    write(true);
  }
  ~Encoder() {
    ogg_stream_clear(&stream_);
    vorbis_block_clear(&block_);
    vorbis_dsp_clear(&state_);
    vorbis_comment_clear(&comment_);
    vorbis_info_clear(&info_);
  }

  // `samples[channel][i]`; none at the end.
  void add(const float* const* samples, long count) {
    if (count) {
      float** room = vorbis_analysis_buffer(&state_, int(count));
      for (int c = 0; c < channels_; ++c) std::copy_n(samples[c], count, room[c]);
    }
    vorbis_analysis_wrote(&state_, int(count));
    while (vorbis_analysis_blockout(&state_, &block_) == 1) {
      vorbis_analysis(&block_, nullptr);
      vorbis_bitrate_addblock(&block_);
      for (ogg_packet packet; vorbis_bitrate_flushpacket(&state_, &packet);) ogg_stream_packetin(&stream_, &packet);
    }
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
  vorbis_info info_;
  vorbis_comment comment_;
  vorbis_dsp_state state_;
  vorbis_block block_;
  ogg_stream_state stream_;
  std::string bytes_;
};

}  // namespace

std::string encodeOgg(const Wave& wave) {
  constexpr float QUALITY = 0.2f;
  constexpr size_t STEP = 4096;
  Encoder encoder(1, SOUND_RATE, QUALITY);
  for (size_t at = 0; at < wave.size(); at += STEP) {
    const float* samples = &wave[at];
    encoder.add(&samples, long(std::min(STEP, wave.size() - at)));
  }
  encoder.add(nullptr, 0);
  return encoder.take();
}

std::string readMusic(const std::filesystem::path& file) {
  constexpr long MOST = 200'000;  // bits a second
  constexpr float QUALITY = 0.5f;
  OggVorbis_File source;
  if (ov_fopen(file.c_str(), &source) != 0) return readFile(file);
  std::string bytes;
  if (ov_bitrate(&source, -1) > MOST) {
    vorbis_info* info = ov_info(&source, -1);
    Encoder encoder(info->channels, info->rate, QUALITY);
    float** samples;
    int part;
    for (long count; (count = ov_read_float(&source, &samples, 4096, &part)) > 0;) encoder.add(samples, count);
    encoder.add(nullptr, 0);
    bytes = encoder.take();
  }
  ov_clear(&source);
  return bytes.empty() ? readFile(file) : bytes;
}

}  // namespace zaro::pack
