#include "cutdialogs/cut_job_thread.h"

#include "foundation/progress.h"

CutJobBlock::~CutJobBlock() {
    JoinCutJobThread(*this);
}

void StartCutJobThread(CutJobBlock& job, CRV_VexoProgress& progress) {
    JoinCutJobThread(job);
    job.succeeded = false;
    job.thread = std::thread([&job, &progress] {
        job.succeeded = job.work(progress);
        progress.done = true;
        progress.Finish();
    });
}

void JoinCutJobThread(CutJobBlock& job) {
    if (job.thread.joinable()) job.thread.join();
}
