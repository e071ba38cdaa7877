#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <fstream>
#include <string>

#include "bench/star.h"
#include "document/page/page.h"
#include "document/page/page_render.h"
#include "document/project/project_file.h"
#include "fileio/svg/svg_exporter.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "platform/drawing/printer.h"
#include "platform/windows/windows.h"
#include "raster/jpeg_codec.h"
#include "raster/png_codec.h"
#include "raster/still_importers.h"
#include "workspace/mat/mat_scene.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

// A sheet of 110 copies of one sticker: each measurement stays below 1.5 s and 300 MB. And sheets
// of different ones, of which 40 take less than 500 MB: each is read once, beside the others, when
// it is first shown, and from then on no step takes a tenth of a second.

namespace {

constexpr int kColumns = 11;

// Round, in colours that differ by the number.
std::string MakeSticker(int dots, int number = 0) {
    CRV_Image image;
    if (!image.SetPixels(32, dots, dots)) std::abort();
    for (int y = 0; y < dots; ++y)
        for (int x = 0; x < dots; ++x) {
            const int from_centre =
                (x - dots / 2) * (x - dots / 2) + (y - dots / 2) * (y - dots / 2);
            std::uint8_t* const pixel = image.Row(y) + 4 * x;
            pixel[0] = static_cast<std::uint8_t>(from_centre / 20000);
            pixel[1] = static_cast<std::uint8_t>(y / 300 * 25);
            if (number > 0) pixel[2] = static_cast<std::uint8_t>(x * number / 64 ^ y / 16);
            pixel[3] = from_centre < dots * dots / 4 ? 255 : 0;
        }
    // With 300 dots per inch the mat shows the picture itself.
    constexpr std::uint8_t kResolution[] = {0x00, 0x00, 0x00, 0x09, 0x70, 0x48, 0x59,
                                            0x73, 0x00, 0x00, 0x2E, 0x23, 0x00, 0x00,
                                            0x2E, 0x23, 0x01, 0x78, 0xA5, 0x3F, 0x76};
    constexpr int kHeader = 33;
    std::vector<std::uint8_t> png = EncodePngMemory(image);
    png.insert(png.begin() + kHeader, std::begin(kResolution), std::end(kResolution));
    const std::string path = MakeTempFilePath("sticker" + std::to_string(number) + ".png", true);
    if (!FileWriteAll(path, png)) std::abort();
    return path;
}

double PeakMegabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
    return 0;
}

class StickerSheet {
public:
    explicit StickerSheet(benchmark::State& state, int different = 1, int copies = 110)
        : state_(state) {
        StartProgram();
        EnterSpecialObjects();
        if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
            RegisterStillImporters(*registry);
        Step("Import", [&](CRV_VexoPage& page) {
            for (int i = 0; i < different * copies; ++i) {
                auto sticker = i < different ? std::make_unique<CRV_VexoObjectImage>() : nullptr;
                if (sticker && !sticker->LoadFromFile(different > 1 ? MakeSticker(3000, i + 1)
                                                                    : MakeSticker(2700)))
                    std::abort();
                PageAddObject(page, sticker ? std::move(sticker)
                                            : page.layers.Front()->GetObject(0)->Clone(true));
                CRV_VexoObject& placed = *page.layers.Back()->GetObject(0);
                placed.SetSize(1, 1);
                placed.SetPosition(i % kColumns, i / kColumns);
            }
        });
        Show();
        std::ofstream("/proc/self/clear_refs") << 5;  // the peak begins anew
    }
    ~StickerSheet() { state_.counters["MB"] = PeakMegabytes(); }

    // With an empty page; nothing is left of what was open.
    void StartProgram() {
        workspace_.reset();
        workspace_ = std::make_unique<CRV_VexoWorkspaceUI>(MakeTempFilePath("bench", true));
        workspace_->document.current_page =
            &DocumentAppendPage(workspace_->document, std::make_unique<CRV_VexoPage>());
    }
    template <class Edit>
    void Step(const char* label, Edit&& edit) {
        WorkspaceCommandStep(*workspace_, label, edit);
    }
    // On a new mat.
    void Show() {
        MatScene mat;
        if (!mat.Resize(1152, 1152, 1)) std::abort();
        mat.Update(workspace_->GetPage(), {}, workspace_->mat_view, false);
    }
    [[nodiscard]] CRV_VexoWorkspaceUI& Get() { return *workspace_; }

private:
    benchmark::State& state_;
    std::unique_ptr<CRV_VexoWorkspaceUI> workspace_;
};

void StickersUndo(benchmark::State& state) {
    StickerSheet sheet(state);
    for (auto _ : state) {
        sheet.Step("Move", [](CRV_VexoPage& page) {
            PageSelectAll(page, true);
            SelectionNudgeRight(page.selection, 0.1);
        });
        WorkspaceUndo(sheet.Get());
        sheet.Show();
    }
}
BENCHMARK(StickersUndo)->Unit(benchmark::kMillisecond);

void StickersSaveAndOpen(benchmark::State& state) {
    StickerSheet sheet(state);
    const std::string path = MakeTempFilePath("stickers.vexd3", true);
    for (auto _ : state) {
        CRV_VexoVexd file;
        if (!WriteProjectFile(sheet.Get().document, file, path) ||
            !ReadProjectFile(file, sheet.Get().document, path, 0))
            state.SkipWithError("not saved and opened");
        sheet.Show();
    }
}
BENCHMARK(StickersSaveAndOpen)->Unit(benchmark::kMillisecond);

void StickersExportSvg(benchmark::State& state) {
    StickerSheet sheet(state);
    const std::string path = MakeTempFilePath("stickers.svg", true);
    for (auto _ : state)
        if (!CRV_VexoObjectExporterSvg().Export(sheet.Get().document, *sheet.Get().GetPage(), path))
            state.SkipWithError("not written");
}
BENCHMARK(StickersExportSvg)->Unit(benchmark::kMillisecond);

// Exported as a picture, and as a printer gets it: copies of one, or so many different ones.
void StickersPrint(benchmark::State& state) {
    const int different = static_cast<int>(state.range(1));
    StickerSheet sheet(state, different, different > 1 ? 1 : 110);
    PageRenderOptions options;
    options.horizontal_resolution = options.vertical_resolution = 300;
    options.printing = state.range(0) != 0;
    for (auto _ : state) {
        PageRenderTarget target;
        if (!RenderPageImage(target, sheet.Get().document, sheet.Get().GetPage(), options))
            state.SkipWithError("not drawn");
    }
}
BENCHMARK(StickersPrint)
    ->Args({0, 1})
    ->Args({1, 1})
    ->Args({1, 40})
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// On letter paper with 600 dots per inch.
void StickersPrintPaper(benchmark::State& state) {
    StickerSheet sheet(state);
    if (!HasWindowSystem()) StartWindowSystem(0, nullptr);
    DEVMODE mode;
    mode.output_file = MakeTempFilePath("stickers.pdf", true);
    mode.dmPaperWidth = 2159;
    mode.dmPaperLength = 2794;
    PageRenderOptions options;
    options.printing = true;
    for (auto _ : state) {
        PRINTDLG chosen;
        PrintJob job(chosen);
        if (!job.Start(mode, "Stickers")) return state.SkipWithError("no printer");
        cairo_surface_t* const paper = job.StartPage();
        {
            CRV_DrawSurface page;
            if (!DrawSurfaceCreateOver(page, paper, cairo_image_surface_get_width(paper),
                                       cairo_image_surface_get_height(paper)))
                return state.SkipWithError("no paper");
            RenderPageOnSheet(page, sheet.Get().document, *sheet.Get().GetPage(), options);
        }
        if (!job.EndPage() || !job.End()) state.SkipWithError("not printed");
    }
}
BENCHMARK(StickersPrintPaper)->Unit(benchmark::kMillisecond);

// As many shapes as a text has letters, filled with one photo.
void PhotoInLettersPrint(benchmark::State& state) {
    StickerSheet sheet(state);
    const std::string path = MakeTempFilePath("photo.jpg", true);
    CRV_Image photo;
    if (!photo.SetPixels(24, 4000, 3000) || !WriteJpegFile(photo, path)) std::abort();
    CRV_VexoPatternFill fill;
    if (!PatternFillSetSourceFile(fill, path)) std::abort();
    CRV_VexoPage& page = DocumentAppendPage(sheet.Get().document, std::make_unique<CRV_VexoPage>());
    for (int i = 0; i < 40; ++i) {
        PageAddObject(page, MakeStar(i));
        CRV_VexoObject& letter = *page.layers.Back()->GetObject(0);
        letter.SetFillType(FillType::Pattern);
        if (!letter.SetPatternFill(&fill)) std::abort();
    }
    PageRenderOptions options;
    options.horizontal_resolution = options.vertical_resolution = 300;
    for (auto _ : state) {
        PageRenderTarget target;
        if (!RenderPageImage(target, sheet.Get().document, &page, options))
            state.SkipWithError("not drawn");
    }
}
BENCHMARK(PhotoInLettersPrint)->Unit(benchmark::kMillisecond);

double ProcessorMilliseconds() {
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    const auto count = [](const timeval& time) {
        return 1e3 * static_cast<double>(time.tv_sec) + 1e-3 * static_cast<double>(time.tv_usec);
    };
    return count(used.ru_utime) + count(used.ru_stime);
}

// What a user does on a sheet of different stickers, each with the processor time that it takes.
void DifferentStickers(benchmark::State& state) {
    StickerSheet sheet(state, static_cast<int>(state.range(0)), 1);
    const std::string path = MakeTempFilePath("different.vexd3", true);
    const auto measure = [&](const char* name, auto&& act) {
        const double before = ProcessorMilliseconds();
        act();
        sheet.Show();
        state.counters[name] = ProcessorMilliseconds() - before;
    };
    for (auto _ : state) {
        measure("1 move", [&] {
            sheet.Step("Move", [](CRV_VexoPage& page) {
                PageSelectAll(page, true);
                SelectionNudgeRight(page.selection, 0.1);
            });
        });
        measure("2 undo", [&] { WorkspaceUndo(sheet.Get()); });
        measure("3 redo", [&] { WorkspaceRedo(sheet.Get()); });
        measure("4 delete", [&] {
            sheet.Step("Delete", [](CRV_VexoPage& page) {
                PageSelectAll(page, true);
                PageDeleteSelection(page);
            });
        });
        measure("5 undo", [&] { WorkspaceUndo(sheet.Get()); });
        measure("6 turn", [&] {
            CRV_VexoDocument& document = sheet.Get().document;
            CRV_VexoPage* const page = document.current_page;
            document.current_page = &DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
            sheet.Show();
            document.current_page = page;
        });
        CRV_VexoVexd file;
        measure("7 save", [&] {
            if (!WriteProjectFile(sheet.Get().document, file, path))
                state.SkipWithError("not saved");
        });
        sheet.StartProgram();
        measure("8 open", [&] {
            if (!ReadProjectFile(file, sheet.Get().document, path, 0))
                state.SkipWithError("not opened");
        });
    }
}
BENCHMARK(DifferentStickers)->Arg(12)->Arg(40)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
