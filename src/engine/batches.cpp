/*
 * Sorts what a frame draws into batches by page and greyness, without changing what lies over
 * what. at() finds or opens a batch for each area, in drawing order, and the caller adds triangles
 * to it; calls() then turns the batches into draw calls, joining neighbours where that costs few
 * extra texture reads. clear() starts the next frame but keeps the batches' memory.
 */
#include "engine/batches.h"

#include <algorithm>

#include "engine/texture.h"

namespace zaro {

// The reference holds until the next at(), which may move the batches. Without a page, `white`
// must be given, as a new batch may have to take it.
Batches::Batch& Batches::at(const Rect& area, bool grey, GlTexture* page, GlTexture* white) {
  constexpr int kColumns = 64, kRows = int(std::tuple_size_v<decltype(Batch::grid)>);
  // What reaches beyond the screen is counted in the outermost cells.
  auto cell = [](float at, int count) { return std::clamp(int(at * float(count)), 0, count - 1); };
  int left = cell(area.x, kColumns), right = cell(area.x + area.width, kColumns);
  int top = cell(area.y, kRows), bottom = cell(area.y + area.height, kRows);
  // One bit for each column from left to right: columns 2 to 4 give 0b111 << 2, or 0b11100. The
  // width must not be negative, or the shift leaves its range.
  uint64_t columns = ~0ull >> (kColumns - 1 - (right - left)) << left;
  auto isUnder = [&](const Batch& batch) {
    auto touches = [&](uint64_t row) { return (row & columns) != 0; };
    // The grid rules out most batches cheaply; only where cells meet are the exact areas compared.
    return std::any_of(&batch.grid[size_t(top)], &batch.grid[size_t(bottom)] + 1, touches) &&
           std::any_of(batch.areas.begin(), batch.areas.end(), [&](const Rect& other) { return other.overlaps(area); });
  };

  Batch* found = nullptr;
  // The batch that lies under may itself be taken, since its triangles are drawn in the order they
  // were added. Going further back would put the new area beneath it.
  for (size_t i = used_; i-- > 0;) {  // the earliest, so that cells of a list share theirs
    Batch& batch = batches_[i];
    if (batch.grey == grey && (page ? batch.page == page : batch.page->white.x >= 0)) found = &batch;
    if (isUnder(batch)) break;
  }
  if (!found) {
    if (used_ == batches_.size()) batches_.emplace_back();
    found = &batches_[used_++];
    found->page = page ? page : white;
    found->grey = grey;
    found->share = 0;
    found->indices.clear();
    found->areas.clear();
    found->grid.fill(0);
  }
  for (int row = top; row <= bottom; ++row) found->grid[size_t(row)] |= columns;
  found->areas.push_back(area);
  found->share += area.width * area.height;
  return *found;
}

size_t Batches::Call::pageOf(const Batch& batch) const {
  return size_t(std::find(pages.begin(), pages.end(), batch.page) - pages.begin());
}

// Simple GPUs read every page of a call for each of its pixels.
float Batches::Call::reads() const { return share * float(pages.size()); }

static bool has(const Batches::Call& call, GlTexture* page) {
  return std::find(call.pages.begin(), call.pages.end(), page) != call.pages.end();
}

static size_t pagesOfBoth(const Batches::Call& a, const Batches::Call& b) {
  return a.pages.size() +
         size_t(std::count_if(b.pages.begin(), b.pages.end(), [&](auto page) { return !has(a, page); }));
}

static void join(Batches::Call& call, const Batches::Call& next) {
  for (GlTexture* page : next.pages)
    if (!has(call, page)) call.pages.push_back(page);
  // The batches of neighbouring calls lie side by side in memory, so a longer span covers both.
  // This works only for a call and the one right after it.
  call.batches = {call.batches.data(), call.batches.size() + next.batches.size()};
  call.share += next.share;
  call.grey |= next.grey;
}

std::vector<Batches::Call> Batches::calls(bool sharing) const {
  std::vector<Call> calls;
  for (size_t i = 0; i < used_; ++i)
    calls.push_back({{batches_[i].page}, {&batches_[i], 1}, batches_[i].share, batches_[i].grey});
  // How many more reads, in whole screens, fewer calls may cost; the cheapest are joined first.
  float left = 0.3f;
  while (sharing) {
    float least = left;
    size_t first = calls.size();
    for (size_t i = 0; i + 1 < calls.size(); ++i) {
      const Call &call = calls[i], &next = calls[i + 1];
      size_t pages = pagesOfBoth(call, next);
      // Shares of 0.1 and 0.05 with a page each cost 0.15 * 2 - 0.1 - 0.05 = 0.15 more when
      // joined, which leaves 0.15 of the 0.3 for further joins. Calls with the same single page
      // join for nothing.
      float more = (call.share + next.share) * float(pages) - call.reads() - next.reads();
      if (pages <= kMostPages && more < least) {
        least = more;
        first = i;
      }
    }
    if (first == calls.size()) break;
    left -= least;
    join(calls[first], calls[first + 1]);
    calls.erase(calls.begin() + long(first) + 1);
  }
  return calls;
}

}  // namespace zaro
