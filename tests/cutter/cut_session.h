#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>

#include "cutter/cut_plan.h"
#include "cutter/cutter_catalogue.h"
#include "cutter/cutter_list.h"
#include "cutter/hpgl_device.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "foundation/progress.h"
#include "tests/cutter/cut_lines.h"
#include "tests/cutter/played_machine.h"

// A user who has a GCC cutter at first, a page, and cuts it. Time passes at once.
class CutSession : public testing::Test {
protected:
    CutSession() {
        CreateCutterLists();
        UseCutter("gcc", "Expert 24");
        DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
        document_.current_page = document_.pages.front().get();
    }

    // With a pen, so that what is cut is what was drawn.
    void UseCutter(const char* brand, const char* model) {
        CRV_VexoCutterManager& user = *CutterManagerFind(kUserCutters);
        cutter_ = CutterManagerFindByKey(*CutterManagerFind(kCutterCatalogue), brand);
        if (CutterManagerIndexOf(user, cutter_) < 0) CutterManagerAddCutter(user, cutter_);
        user.current = cutter_;
        EXPECT_TRUE(cutter_->SelectModelByName(model));
        cutter_->GetSettings().InitDefaults();
        cutter_->GetSettings().holder = ToolHolder::Pen;
    }

    CRV_VexoObject& Add(std::unique_ptr<CRV_VexoObject> object) {
        CRV_VexoObject& added = *object;
        PageAddObject(*document_.current_page, std::move(object));
        return added;
    }
    CRV_VexoObject& AddLine(const CutLine& line) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->PathBeginAt(line[0].x, line[0].y);
        for (std::size_t i = 1; i < line.size(); ++i)
            shape->PathLineToDeferred(line[i].x, line[i].y);
        ObjectFinishPaths(*shape);
        return Add(std::move(shape));
    }

    bool Cut() { return Cut(clock_); }
    bool Cut(Clock& clock) {
        device_ = cutter_->brand.makeDevice(cutter_, clock);
        return Cut(*device_);
    }

    // As the dialogs do it when the user says "Cut".
    bool Cut(CRV_VexoDevice& device) {
        return device.CutPass(Plan(), GetCutMat(document_), &progress_);
    }
    [[nodiscard]] CutPlan Plan() const {
        const CRV_Bounds material = DocumentGetMaterialPlace(document_);
        return MakeCutPlan(document_.current_page, {.clipLeft = material.min_x,
                                                    .clipRight = material.max_x,
                                                    .clipTop = material.min_y,
                                                    .clipBottom = material.max_y});
    }

    // The lines as a plotter draws them, back on the page, in steps.
    [[nodiscard]] CutLines Plot(const std::string& job) const {
        std::string folder = testing::TempDir() + "job_XXXXXX";
        const std::string name = mkdtemp(folder.data()) + std::string("/job");
        std::ofstream(name + ".plt") << job;
        const std::string command = "hp2xx -q -t -N -m hpgl -x 0 -y 0 -X 30000 -Y 30000 -f " +
                                    name + ".out " + name + ".plt >/dev/null 2>&1";
        EXPECT_EQ(std::system(command.c_str()), 0);
        std::ifstream drawn(name + ".out");
        CutLines lines;
        for (std::string word; std::getline(drawn, word, ';');) {
            CRV_Point at;
            if (std::sscanf(word.c_str(), "P%*[UD]%lf,%lf", &at.x, &at.y) != 2) continue;
            at = BackOnPage(at);
            // A long line is drawn in several goes.
            if (word[1] == 'U' && (lines.empty() || !(lines.back().back() == at))) {
                lines.emplace_back();
            }
            lines.back().push_back(at);
        }
        std::filesystem::remove_all(folder);
        return lines;
    }

    static constexpr double kSteps = 1016.0 / 96;  // in a unit of the page

    CRV_VexoDocument document_;
    CRV_VexoCutter* cutter_ = nullptr;
    // Leaves a played machine the time that a busy computer may take from it.
    PlayedClock clock_{std::chrono::milliseconds(5)};
    PlayedClock hasty_;  // for machines that are dead anyway
    CRV_VexoProgress progress_;
    std::unique_ptr<CRV_VexoDevice> device_;

private:
    // The machine has both axes exchanged, and mirrors the page.
    [[nodiscard]] CRV_Point BackOnPage(CRV_Point plotted) const {
        const SizeInches mat = DocumentGetMatSize(document_);
        const double wide = mat.width * 1016;
        const double high = mat.height * 1016;
        if (document_.orientation == MatOrientation::Horizontal) {
            return {wide - plotted.y, plotted.x};
        }
        return {high - plotted.x, wide - plotted.y};
    }
};
