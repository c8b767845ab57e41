/*
 * Gives the common HUD's code typed access to the elements of its layout. Each field pairs an At
 * path with the control type found there. VehicleBaseUICtrl returns this class from GetViewType,
 * and VehicleBaseComponent casts the screen's ViewResource to it, so the HUD's parts reach the
 * elements through their view property. The fields start as null and nothing here assigns them, so
 * they are usable only once the view has been filled.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Elements of the common HUD.</summary>
public sealed class VehicleBaseUIPanel_UIViewResource : UIViewResource
{
    // Hits, taken and dealt.
    [At("PixelMatch/#img_BeHitEffect")] public Border beHitEffect = null!;
    [At("PixelMatch/#obj_DamageList")] public Panel damageList = null!;
    [At("PixelMatch/Indicator/#rtrans_Pierced")] public TemplateSlot pierced = null!;
    [At("PixelMatch/Indicator/#rtrans_SupervisedPierced")] public TemplateSlot supervisedPierced = null!;
    [At("PixelMatch/Indicator/#rtrans_NotPierced")] public TemplateSlot notPierced = null!;
    /// <summary>
    /// The path runs through #obj_DamageList, the element of damageList, so renaming or moving that
    /// panel in the layout means changing both paths.
    /// </summary>
    [At("PixelMatch/#obj_DamageList/#obj_DamageTemplate")] public TemplateSlot damageTemplate = null!;

    // State of the vehicle.
    [At("PixelMatch/#obj_AbandonVehicle")] public Control abandonVehicle = null!;
    [At("PixelMatch/#obj_GodMode")] public Control godMode = null!;
    [At("PixelMatch/#obj_BuffList")] public Panel buffList = null!;
    [At("PixelMatch/#obj_RepairModuleTemplate")] public TemplateSlot repairModuleTemplate = null!;
    /// <summary>
    /// The paths of topCameraRT, crewIcons and the three crew labels run through this element, so
    /// hiding it hides them too.
    /// </summary>
    [At("PixelMatch/#obj_SelfCameraMask")] public Control selfCameraMask = null!;
    [At("PixelMatch/#obj_AbandonVehicle/#img_AbandonProgress")] public Bar abandonProgress = null!;
    [At("PixelMatch/#obj_GodMode/#img_GodModeProgress")] public FilledImage godModeProgress = null!;
    [At("PixelMatch/#obj_BuffList/#obj_BuffTemplate")] public TemplateSlot buffTemplate = null!;
    [At("PixelMatch/#obj_SelfCameraMask/#obj_TopCameraRT")] public RenderTextureView topCameraRT = null!;
    [At("PixelMatch/#obj_SelfCameraMask/Icon/#txt_Driver")] public TextBlock driver = null!;
    [At("PixelMatch/#obj_SelfCameraMask/Icon/#txt_Gunner")] public TextBlock gunner = null!;
    [At("PixelMatch/#obj_SelfCameraMask/Icon")] public Control crewIcons = null!;
    [At("PixelMatch/#obj_SelfCameraMask/Icon/#txt_Reloader")] public TextBlock reloader = null!;
    /// <summary>
    /// Unlike the rest of this group, its path does not pass through PixelMatch, so hiding that
    /// element leaves the smoke as it is.
    /// </summary>
    [At("#img_Smoke")] public Border smoke = null!;

    // Missiles, bombs, lead point, and calls to the team.
    [At("PixelMatch/#obj_AtgmIcon")] public TemplateSlot atgmIcon = null!;
    [At("PixelMatch/#obj_MessageActionJoystick")] public Joystick messageActionJoystick = null!;
    [At("PixelMatch/#obj_BombPredict")] public Control bombPredict = null!;
    [At("PixelMatch/#obj_MessageActionJoystick/#txt_MessageActionShortKey")] public TextBlock messageActionShortKey = null!;
    [At("PixelMatch/#obj_BombPredict/#txt_BombPredictDistance")] public TextBlock bombPredictDistance = null!;
    [At("PixelMatch/#obj_BombPredict/#txt_BombPredictTime")] public TextBlock bombPredictTime = null!;
    [At("#pie_MessageAction")] public PieMenu messageAction = null!;
    [At("#obj_PredictLine")] public Avalonia.Controls.Shapes.Line predictLine = null!;
    [At("#obj_PredictPosition/Lead")] public Control lead = null!;
    /// <summary>
    /// By their paths, lead, predictTarget and the two target labels lie inside this element. The
    /// predictLine does not, so it has to be hidden separately.
    /// </summary>
    [At("#obj_PredictPosition")] public Control predictPosition = null!;
    [At("#obj_PredictPosition/#obj_PredictTarget")] public Control predictTarget = null!;
    [At("#obj_PredictPosition/#obj_PredictTarget/#txt_PredictTargetDistance")] public TextBlock predictTargetDistance = null!;
    [At("#obj_PredictPosition/#obj_PredictTarget/#txt_PredictTargetVelocity")] public TextBlock predictTargetVelocity = null!;
}
