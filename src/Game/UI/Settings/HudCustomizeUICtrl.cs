/*
 * Stacks the ground, flight and army HUDs in one panel, strips them down to their DragCustom
 * controls and hands the panel to a GUI_ScalerManager, which tracks the active control. Clicks and
 * slider moves are handled by that editor first and then by the handlers here, which read
 * activeDragCustom and bring the tool bar in line with it through ShowChosen. ShowCategory
 * switches between sets of controls, and Fade applies and saves the alpha. OnActivate must run
 * before any of these, as it creates the editor and the bound ground view.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>
/// HUD layout editor: the player can move, scale and fade the controls of a battle. It uses the HUD's own markup and hides everything that
/// cannot be moved, so positions match. Every change is saved at once.
/// </summary>
public sealed class HudCustomizeUICtrl : CanvasGameComponent
{
    private const string GroundMarkup = "avares://Vantrel.Game/UI/Canvas/tankuisystem.axaml";
    private const string FlightMarkup = "avares://Vantrel.Game/UI/Canvas/flightuisystem.axaml";
    private const string ArmyMarkup = "avares://Vantrel.Game/UI/Canvas/armuisystem.axaml";

    private GUI_ScalerManager _editor = null!;
    /// <summary>
    /// Fields bound to the copy of the ground HUD, through which ShowCategory reaches the steering
    /// controls. The flight and army copies are built without such a binding.
    /// </summary>
    private TankUIPanel_UIViewResource _ground = null!;

    /// <summary>Called when the editor has closed, by the player or with the map.</summary>
    public Action? OnClosed { get; set; }

    private HudCustomizePanel_UIViewResource view => (HudCustomizePanel_UIViewResource)ViewResource;

    public override string GetLoadPath() => "hudcustomize.ui";
    public override int GetUIOrder() => 99;
    public override Type GetViewType() => typeof(HudCustomizePanel_UIViewResource);

    public override void OnActivate()
    {
        Control hud = new UiMarkup(GroundMarkup).Build();
        _ground = new TankUIPanel_UIViewResource();
        _ground.BindView(hud);
        view.ground.Children.AddRange([hud, new UiMarkup(FlightMarkup).Build(), new UiMarkup(ArmyMarkup).Build()]);
        // Must come before ShowCategory: it shows every panel that holds a movable control, so
        // running it later could bring back a steering control that was hidden on purpose.
        ShowOnlyMovable(view.ground);

        // Subscribe after the editor has subscribed, as these handlers need the result of the editor's handlers.
        _editor = new GUI_ScalerManager(view.ground, view.dragScale, new TextBlock(), view.groundCommon, view.groundRac);
        foreach (DragCustom control in _editor.dragCustoms)
            control.OnClicked += ShowChosen;
        view.groundCommon.Click += (_, _) => ShowCategory(eDragCategory.Common);
        view.groundRac.Click += (_, _) => ShowCategory(eDragCategory.RAC);
        view.flight.Click += (_, _) => ShowCategory(eDragCategory.Flight);
        view.army.Click += (_, _) => ShowCategory(eDragCategory.Army);
        view.dragScale.Changed += _ => ShowChosen();
        view.dragAlpha.Changed += Fade;
        // Only removes the screen. OnClosed follows from OnDeactivate, so the button and the end
        // of the map share one path.
        view.closeAndroidCustomizeBar.Click += static (_, _) => UIManager.Instance.RemoveUI(UIEnum.HUD_CUSTOMIZE_UI);
        ShowCategory(eDragCategory.Common);
    }

    /// <summary>
    /// Reports the closing after the base class has done its part, and skips the report while the
    /// game quits.
    /// </summary>
    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (!GameRoot.IsQuitting)
            OnClosed?.Invoke();
    }

    /// <summary>Hides everything that cannot be moved. True if the element is or contains a movable control.</summary>
    private static bool ShowOnlyMovable(Control element)
    {
        if (element is DragCustom movable)
        {
            // The search ends here: apart from this direct child, what lies inside a movable
            // control keeps its own visibility.
            movable.Child?.IsVisible = true;
            return true;
        }

        // The loop uses |= so that the children after a match are still visited. In a panel with a
        // DragCustom and a text, the text has no children and is hidden, while the panel stays
        // visible.
        bool holdsAny = false;
        foreach (Control child in element.GetLogicalChildren().OfType<Control>())
            holdsAny |= ShowOnlyMovable(child);
        return element.IsVisible = holdsAny;
    }

    /// <summary>Shows the controls of a category. Where steering controls share a corner, shows only one of them.</summary>
    private void ShowCategory(eDragCategory category)
    {
        ControlSetting setting = CommonDataManager.Instance.GetControlSetting();
        bool steersByKeys = setting.MobileCarControlType == MobileCarControllerType.KeyTurn;
        // Comes before the two lines that hide steering controls, so they have the last word on
        // visibility. With ControlType Key, for example, the parent of moveJoystick is hidden and
        // keyBoardBar is left alone; with any other type it is the reverse.
        _editor.SelectDrags(category);
        ((Control)(setting.ControlType == MobileControllerType.Key ? _ground.moveJoystick : (Control)_ground.keyBoardBar).Parent!).IsVisible = false;
        ((Control)(steersByKeys ? _ground.steerWheel : (Control)_ground.turn).Parent!).IsVisible = false;
        view.groundCommon.Classes.Set("g-selected", category == eDragCategory.Common);
        view.groundRac.Classes.Set("g-selected", category == eDragCategory.RAC);
        view.flight.Classes.Set("g-selected", category == eDragCategory.Flight);
        view.army.Classes.Set("g-selected", category == eDragCategory.Army);
        ShowChosen();
    }

    /// <summary>
    /// Brings the tool bar in line with the active control. With none active, both sliders are
    /// disabled, the hint is shown and both values read as 1, or 100 percent.
    /// </summary>
    private void ShowChosen()
    {
        DragCustom? chosen = _editor.activeDragCustom;
        foreach (DragCustom control in _editor.dragCustoms)
            control.Classes.Set("g-selected", control == chosen);
        view.dragTitle.Text = chosen is null ? LocalizationManager.Get("HudLayoutHint") : LocalizationManager.Get("HudLayoutChosen");
        view.dragScale.IsEnabled = chosen is { isScalable: true };
        view.dragAlpha.IsEnabled = chosen is not null;
        // Set quietly, because a Changed event would lead to Fade, which saves and calls this
        // method again.
        view.dragAlpha.SetQuietly(chosen?.GetUIAlpha() ?? 1);
        view.dragScaleValue.Text = (chosen?.GetUIScale() ?? 1).ToString("P0", CultureInfo.InvariantCulture);
        // Reads the slider, not the control, so it must follow the line that sets the slider.
        view.dragAlphaValue.Text = view.dragAlpha.Value.ToString("P0", CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Runs for each change of the alpha slider. Without an active control nothing is applied or
    /// saved, and ShowChosen puts the slider back to 1.
    /// </summary>
    private void Fade(float alpha)
    {
        _editor.activeDragCustom?.ApplyUIAlpha(alpha);
        _editor.activeDragCustom?.SaveUICustom();
        ShowChosen();
    }
}

public sealed class HudCustomizePanel_UIViewResource : UIViewResource
{
    /// <summary>
    /// Prefixes of the paths below, so a renamed bar is changed in one place. The path of
    /// dragTitle, for instance, becomes
    /// "#obj_AndroidCustomizeBar/DragCustomBar/Title/#txt_DragTitle".
    /// </summary>
    private const string Bar = "#obj_AndroidCustomizeBar", Tools = Bar + "/DragCustomBar";

    [At(Bar)] public Control androidCustomizeBar = null!;
    [At(Bar + "/#obj_Ground")] public Panel ground = null!;
    [At(Bar + "/#btn_CloseAndroidCustomizeBar")] public Button closeAndroidCustomizeBar = null!;
    [At(Tools + "/Title/#txt_DragTitle")] public TextBlock dragTitle = null!;
    [At(Tools + "/Title/#btn_GroundCommon")] public Button groundCommon = null!;
    [At(Tools + "/Title/#btn_GroundRac")] public Button groundRac = null!;
    [At(Tools + "/Title/#btn_Flight")] public Button flight = null!;
    [At(Tools + "/Title/#btn_Army")] public Button army = null!;
    [At(Tools + "/Scale/#slider_DragScale")] public SliderField dragScale = null!;
    [At(Tools + "/Scale/#txt_DragScaleValue")] public TextBlock dragScaleValue = null!;
    [At(Tools + "/Alpha/#slider_DragAlpha")] public SliderField dragAlpha = null!;
    [At(Tools + "/Alpha/#txt_DragAlphaValue")] public TextBlock dragAlphaValue = null!;
}
