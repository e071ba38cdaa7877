#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct CRV_DrawSurface;
class CRV_VexoDocument;
class CRV_VexoObject;
class CRV_VexoPage;

// What the design asks of the machine that the user has chosen. The cutter room enters its own
// answers at start-up; these here are those of a program without any machine.
class CutterLink {
public:
    // Inches that the knife can't reach along each side of the mat.
    struct Margins {
        double left = 0, right = 0, top = 0, bottom = 0;
    };
    struct Names {
        std::string company, model;
    };

    virtual ~CutterLink() = default;

    [[nodiscard]] virtual bool HasCutter() const { return false; }
    [[nodiscard]] virtual Margins GetMargins() const { return {}; }
    [[nodiscard]] virtual Names GetNames() const { return {}; }

    // Draws the registration marks of print-and-cut, when the machine has any.
    virtual void DrawRegistrationMarks(const CRV_VexoDocument&, const CRV_VexoPage&,
                                       CRV_DrawSurface&) const {}

    // Hands what stands for the given objects in print (welded outlines, dashes) to `draw`, which
    // must not keep them. To keep their colors, only letters that look alike are welded.
    virtual void ForEachPrepared(const std::vector<CRV_VexoObject*>& objects, bool keep_colors,
                                 const std::function<void(CRV_VexoObject&)>& draw) const;
};

[[nodiscard]] const CutterLink& GetCutterLink();
void SetCutterLink(std::unique_ptr<CutterLink> link);
