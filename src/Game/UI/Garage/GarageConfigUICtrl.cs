/*
 * Describes a form to the UI framework: the controller returns the layout's path, its order and
 * the type of its view, and adds no behaviour. The view resource has one field for each control it
 * needs, tied to the layout by a path.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Form for the garage's map and start point, which only scripts open. It has no effect: players use the settings instead.</summary>
public sealed class GarageConfigUICtrl : CanvasGameComponent
{
    public override string GetLoadPath() => "garageconfig.ui";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(GarageConfigPanel_UIViewResource);
}

public sealed class GarageConfigPanel_UIViewResource : UIViewResource
{
    /// <summary>
    /// Renaming or moving a control in the layout means changing its path here too. The null! only
    /// quiets the compiler: a field is null until something assigns it.
    /// </summary>
    [At("Bar/Title/#btn_Confirm")] public Button confirm = null!;
    [At("Bar/Content/GarageMap/#dropdown_GarageMap")] public Dropdown garageMap = null!;
    [At("Bar/Content/GarageSpawnPoint/#input_XField")] public FloatField xField = null!;
    [At("Bar/Content/GarageSpawnPoint/#input_YField")] public FloatField yField = null!;
    [At("Bar/Content/GarageSpawnPoint/#input_ZField")] public FloatField zField = null!;
    [At("Bar/Content/GarageSpawnPointEuler/#input_XEulerField")] public FloatField xEulerField = null!;
    [At("Bar/Content/GarageSpawnPointEuler/#input_YEulerField")] public FloatField yEulerField = null!;
    [At("Bar/Content/GarageSpawnPointEuler/#input_ZEulerField")] public FloatField zEulerField = null!;
    [At("Bar/Content/Physics/#toggle_Physics")] public Toggle physics = null!;
}
