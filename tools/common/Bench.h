#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "common/Files.h"

namespace workshop {

// What a job hands back: the files that it wrote and the faults that it met. May be used from several
// threads.
class Outcome {
 public:
  // Writes a file of the output; one that already holds these bytes keeps its date.
  void write(const fs::path& file, std::string_view bytes);

  // Reports a fault and lets the job go on with the rest. The job then counts as undone.
  void fault(const std::string& message);

 private:
  friend class Bench;
  std::mutex _mutex;
  std::set<fs::path> _files;
  std::set<std::string> _faults;
};

struct Job {
  std::string name;              // one of its kind within the program
  std::vector<fs::path> inputs;  // every file that it reads
  std::string settings;          // whatever else decides the result
  std::function<void(Outcome&)> make;
};

// The work bench of a content tool. Runs jobs side by side and leaves out those whose inputs, settings and
// program are as they were and whose files still lie there. Files that no job writes any more are removed, so
// the output always equals a build from nothing. What it remembers lies in `output`/.cache.
class Bench {
 public:
  // Waits while another run of the same program works on the same output.
  Bench(std::string program, fs::path output);
  ~Bench();
  Bench(const Bench&) = delete;
  Bench& operator=(const Bench&) = delete;

  const fs::path& output() const { return _output; }

  // A folder for things worth keeping between runs, such as pictures drawn earlier.
  fs::path cache() const { return _output / ".cache" / _program; }

  void add(Job job) { _jobs.push_back(std::move(job)); }

  // Does what has to be done, prints faults and one line of summary, and gives the program's exit code.
  int run();

 private:
  struct Record {
    std::string digest;
    std::set<fs::path> files;
  };

  std::map<std::string, Record> remembered() const;
  void remember(const std::map<std::string, Record>& records) const;

  std::string _program;
  fs::path _output;
  std::vector<Job> _jobs;
  int _lock = -1;
};

}  // namespace workshop
