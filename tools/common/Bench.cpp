/*
 * Runs the jobs of a content tool in parallel and skips those whose digest and files match the
 * last run. The lock taken on construction is held until destruction, so reading the old records,
 * making files and writing new records happen under one hold. run() gives the jobs their own
 * record slots first, fills them from several threads, and then removes files that no record
 * claims. Outcome collects what a job wrote, and that list decides what survives the cleanup.
 */
#include "common/Bench.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <exception>
#include <sstream>

#include "runtime/core/Parallel.h"

namespace workshop {

void Outcome::write(const fs::path& file, std::string_view bytes) {
  if (!fs::exists(file) || fs::file_size(file) != bytes.size() || readFile(file) != bytes)
    writeFile(file, bytes);
  // An unchanged file is listed too, or run() would take it for a leftover and remove it. The lock
  // guards just the set, so threads don't wait for each other's disk work.
  std::lock_guard lock(_mutex);
  _files.insert(file);
}

void Outcome::fault(const std::string& message) {
  std::lock_guard lock(_mutex);
  _faults.insert(message);
}

Bench::Bench(std::string program, fs::path output)
    : _program(std::move(program)), _output(std::move(output)) {
  fs::create_directories(cache());
  _lock = open((cache() / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
  // Blocks until the other holder closes its file; closing ours in the destructor lets the next
  // one in.
  if (_lock >= 0) flock(_lock, LOCK_EX);
}

Bench::~Bench() {
  if (_lock >= 0) close(_lock);
}

// One line a job: name, digest and files (relative to the output), parted by tabs.
std::map<std::string, Bench::Record> Bench::remembered() const {
  std::map<std::string, Record> records;
  // Without records no digest matches, so the whole output is made.
  if (!fs::exists(cache() / "jobs")) return records;
  std::istringstream lines(readFile(cache() / "jobs"));
  for (std::string line; std::getline(lines, line);) {
    std::istringstream fields(line);
    std::string name, file;
    std::getline(fields, name, '\t');
    Record& record = records[name];
    std::getline(fields, record.digest, '\t');
    while (std::getline(fields, file, '\t')) record.files.insert(_output / file);
  }
  return records;
}

void Bench::remember(const std::map<std::string, Record>& records) const {
  std::string text;
  for (const auto& [name, record] : records) {
    text += name + '\t' + record.digest;
    for (const fs::path& file : record.files) text += '\t' + file.lexically_relative(_output).string();
    text += '\n';
  }
  writeFile(cache() / "jobs", text);
}

int Bench::run() {
  const auto start = std::chrono::steady_clock::now();
  // The program's own bytes are part of each job's digest, so a rebuilt tool makes its output
  // anew.
  const std::string program = Digest().add(readFile("/proc/self/exe")).hex();
  const std::map<std::string, Record> before = remembered();
  std::map<std::string, Record> after;
  std::vector<Record*> records;
  for (const Job& job : _jobs) {
    const auto [at, isNew] = after.emplace(job.name, Record());
    if (!isNew) throw std::logic_error("two jobs are called " + job.name);
    // A std::map doesn't move its entries when others are added, so these pointers hold. Each
    // thread then writes to a record of its own and needs no lock.
    records.push_back(&at->second);
  }

  std::atomic<int> made = 0, faults = 0;
  std::mutex printing;
  rt::parallel(_jobs.size(), [&](std::size_t index) {
    const Job& job = _jobs[index];
    Record& record = *records[index];
    const auto old = before.find(job.name);
    Outcome outcome;
    try {
      Digest digest;
      digest.add(program).add(job.settings);
      for (const fs::path& input : job.inputs) digest.add(input.string()).add(readFile(input));
      record.digest = digest.hex();
      if (old != before.end() && old->second.digest == record.digest) {
        bool whole = true;
        // The same digest isn't enough: if somebody deleted a file, the job has to run again.
        for (const fs::path& file : old->second.files) whole = whole && fs::exists(file);
        if (whole) {
          record.files = old->second.files;
          return;
        }
      }
      ++made;
      job.make(outcome);
      record.files = std::move(outcome._files);
    } catch (const std::exception& error) {
      outcome.fault(error.what());
      record.files = std::move(outcome._files);
      // A job that threw may not have reached all its files. Claiming the old ones keeps the
      // cleanup below from deleting them.
      if (old != before.end()) record.files.insert(old->second.files.begin(), old->second.files.end());
    }
    if (outcome._faults.empty()) return;
    // No digest equals this word, as hex() gives 32 hexadecimal digits, so the next run tries the
    // job again.
    record.digest = "undone";
    faults += static_cast<int>(outcome._faults.size());
    std::lock_guard lock(printing);
    for (const std::string& fault : outcome._faults) std::fprintf(stderr, "%s\n", fault.c_str());
  });

  // Gathered from all jobs before anything is removed, so a file that passed from one job to
  // another stays.
  std::set<fs::path> wanted;
  for (const auto& [name, record] : after) wanted.insert(record.files.begin(), record.files.end());
  for (const auto& [name, record] : before)
    for (const fs::path& file : record.files)
      if (!wanted.count(file)) fs::remove(file);
  remember(after);

  const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
  std::printf("%s: made %d of %zu in %.1f s", _program.c_str(), made.load(), _jobs.size(), time.count());
  if (faults > 0) std::printf(", %d faults", faults.load());
  std::printf("\n");
  return faults > 0 ? 1 : 0;
}

}  // namespace workshop
