#pragma once

namespace Orvi {

class Job;

/// Rations the tile memory among the jobs that work on tiles.
class JobManager {
 public:
  virtual ~JobManager() = default;
  /// Kilobytes; answers the pages of 16 kilobytes that there are now.
  virtual int setMemoryLimit(int kilobytes) = 0;
  /// The kilobytes really available.
  virtual int memoryLimit() const = 0;
  virtual void registerJob(Job* job) = 0;
  virtual void unregisterJob(Job* job) = 0;
  /// Gives the job at least one tile, if it has to wait for it.
  virtual void getMemory(Job* job) = 0;
  /// The job can do without its memory for now.
  virtual void releaseMemory(Job* job) = 0;
};

extern "C" JobManager* makeJobManager();
extern "C" void destroyJobManager(JobManager* manager);

}  // namespace Orvi
