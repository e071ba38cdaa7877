#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "document/page/page_render.h"
#include "geometry/engine_object.h"
#include "tests/cutter/cut_session.h"

namespace {

// A page with all that is prepared for a cut: shadows, lattices, dashes, and what is welded.
class ManyShapes : public CutSession {
protected:
    ManyShapes() {
        EnterPathEngine();
        for (int i = 0; i < 60; ++i) {
            const CRV_Point at{i % 10 * 100.0, i / 10 * 100.0};
            CRV_VexoObject& shape =
                AddLine({at, at + CRV_Point{70, 0}, at + CRV_Point{70, 70}, at});
            shape.SetStyle(i % 3 == 0 ? ObjectStyle::Shadow : ObjectStyle::Blackout, true);
            shape.SetWeld(i % 4 == 0);
            if (i % 5 == 0) shape.SetDashPattern(&dashes_);
            if (i % 7 == 0) shape.SetLatticeSettings(&lattice_, true);
            shapes_.push_back(&shape);
        }
    }

    // What the user interface does to a page all day.
    void PaintAndChange() {
        PageRenderTarget picture;
        ASSERT_TRUE(RenderPageImage(picture, document_, document_.current_page, {}));
        for (CRV_VexoObject* const shape : shapes_) {
            shape->Translate(0.25, 0);
            shape->SetWeld(!shape->weld);
        }
    }

private:
    static constexpr double kDashes[] = {9, 6};
    const CRV_VexoLineStyle dashes_{kDashes};
    const CRV_VexoLatticeSettings lattice_;
    std::vector<CRV_VexoObject*> shapes_;
};

}  // namespace

TEST_F(ManyShapes, AreCutAsTheyWereWhileThePageIsPaintedAndChanged) {
    std::string alone;
    {
        PlayedMachine machine;
        ASSERT_TRUE(Cut());
        alone = machine.Received();
    }
    PlayedMachine machine;
    const CutPlan plan = Plan();
    const CutMat mat = GetCutMat(document_);
    const std::unique_ptr<CRV_VexoDevice> device = cutter_->brand.makeDevice(cutter_, clock_);
    std::atomic<bool> succeeded = false;
    std::atomic<bool> done = false;
    std::thread job([&] {
        succeeded = device->CutPass(plan, mat, &progress_);
        done = true;
    });
    do PaintAndChange();
    while (!done);
    job.join();
    EXPECT_TRUE(succeeded);
    EXPECT_TRUE(machine.Received() == alone);
}
