#include "pack/figures/pack_figures.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <functional>
#include <map>
#include <mutex>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "base/digest.h"
#include "base/text.h"
#include "pack/art_sources.h"
#include "pack/figures/figure.h"
#include "pack/tables.h"

namespace zaro::pack {
namespace fs = std::filesystem;
namespace {

std::string readFile(const fs::path& path) {
  std::ifstream stream(path, std::ios::binary);
  std::ostringstream all;
  all << stream.rdbuf();
  return all.str();
}

// Something to make: its recipe tells everything that goes into it, so that what is made once serves every checkout.
struct Job {
  std::string path;  // below the assets folder, without ending
  std::string recipe;
  std::function<void(const fs::path& target)> make;
};

void runAll(const std::vector<Job>& jobs, const fs::path& assets) {
  std::atomic<size_t> next = 0;
  std::mutex lock;
  std::string failures;
  auto work = [&] {
    for (size_t i; (i = next++) < jobs.size();) {
      const Job& job = jobs[i];
      try {
        fs::path kept = cacheFolder() / "figures" / md5(job.recipe), target = assets / job.path;
        if (!fs::exists(kept.string() + ".json")) job.make(kept);
        fs::create_directories(target.parent_path());
        for (const char* ending : {".png", ".json"}) {
          fs::path from = kept.string() + ending, to = target.string() + ending;
          std::error_code none;
          if (fs::equivalent(from, to, none)) continue;
          fs::remove(to);
          fs::create_hard_link(from, to, none);
          if (none) fs::copy_file(from, to);
        }
      } catch (const std::exception& error) {
        std::lock_guard guard(lock);
        failures += job.path + ": " + error.what() + "\n";
      }
    }
  };
  std::vector<std::jthread> threads;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) threads.emplace_back(work);
  threads.clear();
  if (!failures.empty()) throw std::runtime_error("figures:\n" + failures);
}

// A CSV file by the names of its columns.
void eachRow(const fs::path& file, const std::function<void(const std::function<std::string(const char*)>& value)>& visit) {
  Csv csv = parseCsv(readFile(file));
  for (auto& row : csv.rows)
    visit([&](const char* column) {
      auto at = size_t(std::find(csv.columns.begin(), csv.columns.end(), column) - csv.columns.begin());
      return at < row.size() ? row[at] : std::string();
    });
}

void addFigures(std::vector<Job>& jobs, const fs::path& data) {
  std::map<std::string, std::string> colors;  // of all who need a figure
  const std::string RED = "#b03a3a";
  for (const char* list : {"heroes", "angels", "monsters"})
    eachRow(data / "world" / (std::string(list) + ".csv"), [&](auto& value) {
      colors[value("entry")] = value("colour").empty() ? RED : value("colour");
      if (!value("festival").empty()) colors[value("festival")] = RED;
    });
  eachRow(data / "world/people.csv", [&](auto& value) {
    if (value("figure") == "1") colors[value("id")] = value("colour");
  });
  const fs::path units = artSources().wesnoth / "units";
  eachRow(data / "figures/figures.csv", [&](auto& value) {
    std::string id = value("id");
    auto known = colors.extract(id);
    FigureRecipe recipe{value("unit"), known ? known.mapped() : "", value("attack"), value("skill"), std::stof(value("size")), value("dies") == "falls", value("tint"), value("dress"), value("wings")};
    std::string text = "figure";
    for (auto& part : {recipe.unit, recipe.color, recipe.attack, recipe.skill, value("size"), value("dies"), recipe.tint, recipe.dress, recipe.wings}) text += "|" + part;
    jobs.push_back({(recipe.wings.empty() ? "avt/hero1/" : "avt/angel1/") + id, text,
                    [recipe, units](const fs::path& target) { makeFigure(recipe, units).write(target); }});
  });
  for (auto& [id, color] : colors) std::fprintf(stderr, "data/figures/figures.csv has no figure for %s\n", id.c_str());
}

}  // namespace

void packFigures(const std::string& data, const std::string& res) {
  // A change of the makers makes everything anew.
  std::string makers;
  fs::path sources = fs::path(data) / "../pack/figures";
  if (fs::exists(sources)) {
    std::vector<fs::path> files(fs::directory_iterator(sources), fs::directory_iterator{});
    std::sort(files.begin(), files.end());
    for (auto& file : files) makers += readFile(file);
  }
  makers = md5(makers);

  std::vector<Job> jobs;
  addFigures(jobs, data);
  for (Job& job : jobs) job.recipe += makers;
  runAll(jobs, fs::path(res) / "assets");
}

}  // namespace zaro::pack
