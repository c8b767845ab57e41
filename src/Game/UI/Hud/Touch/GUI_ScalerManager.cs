using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Layout editor for the movable controls below an element: a press selects one, and the slider scales it.</summary>
public sealed class GUI_ScalerManager
{
    /// <param name="editRect">Parent of the controls.</param>
    /// <param name="scaleSlider">Scales the selected control.</param>
    /// <param name="editText">Shows the selected control's name.</param>
    /// <param name="commonBtn">Shows the controls that all ground vehicles have.</param>
    /// <param name="racBtn">Shows the controls of wheeled vehicles.</param>
    public GUI_ScalerManager(Control editRect, SliderField scaleSlider, TextBlock editText, Button commonBtn, Button racBtn)
    {
        dragCustoms = [.. editRect.GetLogicalDescendants().OfType<DragCustom>()];
        foreach (DragCustom control in dragCustoms)
        {
            control.inSetting = true;
            control.OnClicked += () =>
            {
                activeDragCustom = control;
                editText.Text = control.GetRectName();
                scaleSlider.SetQuietly(control.GetUIScale());
            };
        }

        scaleSlider.Changed += scale =>
        {
            activeDragCustom?.ApplyUIScale(scale);
            activeDragCustom?.SaveUICustom();
        };
        commonBtn.Click += (_, _) => SelectDrags(eDragCategory.Common);
        racBtn.Click += (_, _) => SelectDrags(eDragCategory.RAC);
    }

    public IReadOnlyList<DragCustom> dragCustoms { get; }
    public DragCustom? activeDragCustom { get; private set; }

    /// <summary>Shows only the controls of one category. Clears the selection, so that the slider cannot change a hidden control.</summary>
    public void SelectDrags(eDragCategory category)
    {
        activeDragCustom = null;
        foreach (DragCustom control in dragCustoms)
            control.IsVisible = control.dragCategory == category;
    }
}
