/*
 * Fills the controls page with rows for the player's sensitivities, input device, aids and touch
 * controls. AddRows runs through the sections in display order and hands the touch rows to
 * AddTouch, in a part of the page that depends on InputActionManager.IsTouchScreen. Nearly all
 * rows get a lambda that returns a reference to a field of Setting, so an edit goes straight into
 * the shared ControlSetting object and nothing has to be copied back.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Settings page for controls: sensitivity and aids.</summary>
public sealed class GameSettingControlXmlComponent : GameSettingXmlComponent
{
    protected override Panel Content => view.ControlContent;

    /// <summary>
    /// Looked up at each access, so the rows' lambdas follow the object that the data manager
    /// returns at that moment.
    /// </summary>
    private static ControlSetting Setting => CommonDataManager.Instance.GetControlSetting();

    protected override void AddRows(SettingRows rows)
    {
        rows.AddSection("Sensitivity", "Sensitivity");
        AddSensitivity("NormalSensitivity", () => ref Setting.NormalSensitivity);
        AddSensitivity("ZoomSensitivity", () => ref Setting.ZoomSensitivity);
        AddSensitivity("IndicatorSensitivity", () => ref Setting.groundDirectionIndicatorSensitive);
        AddSensitivity("LockSensitivity", () => ref Setting.GroundLockSensitivity);
        AddSensitivity("FlightLockSensitivity", () => ref Setting.FlightLockSensitivity);
        AddSensitivity("FighterNormalSensitivity", () => ref Setting.FighterNormalSensitivity);
        AddSensitivity("FighterZoomSensitivity", () => ref Setting.FighterZoomSensitivity);
        AddSensitivity("HelicopterNormalSensitivity", () => ref Setting.HelicopterNormalSensitivity);
        AddSensitivity("HelicopterZoomSensitivity", () => ref Setting.HelicopterZoomSensitivity);
        AddSensitivity("AviationCameraSensitivity", () => ref Setting.aviationDirectionIndicatorSensitive);
        AddSensitivity("ArmyNormalSensitivity", () => ref Setting.ArmyNormalSensitivity);
        AddSensitivity("ArmyZoomSensitivity", () => ref Setting.ArmyZoomSensitivity);

        rows.AddSection("Control", "Control");
        // ApplyControl is passed along because storing the device type does not by itself put it
        // to use. The delegate is bound to the setting object that is current when the row is
        // added.
        rows.AddOption("InputDevice", "InputDevice", () => ref Setting.InputDeviceType, Setting.ApplyControl);
        rows.AddOption("InputGuidance", "InputGuidance", () => ref Setting.InputGuidance);
        rows.AddOption("GamePadRumble", "GamePadRumble", () => ref Setting.GamePadRumble);
        rows.AddOption("DynamicFieldOfView", "DynamicFieldOfView", () => ref Setting.dynamicCameraFOV);
        rows.AddOption("SuspensionControl", "SuspensionControl", () => ref Setting.suspensionControlType);
        // The labels describe what each camera does and differ from the enum's member names, so
        // the choices are listed by hand. They are translated when the row is added.
        rows.AddChoice("FreeCameraType", "FreeCameraType", () => Setting.freeCameraType, value => Setting.freeCameraType = value,
            [(FreeCameraType.Local, LocalizationManager.Get("FreeCameraFollowsView")), (FreeCameraType.World, LocalizationManager.Get("FreeCameraLevel"))]);
        rows.AddOption("SeparateFireOnSub", "SeparateFireOnSub", () => ref Setting.separateFireButtonFireOnSub);
        rows.AddSlider("FireButtonSpacing", "FireButtonSpacing", () => ref Setting.separateFireButtonSpacing, 0, 100, "0");

        rows.AddSections("TouchSection", InputActionManager.IsTouchScreen, () => AddTouch(rows));

        // Passes the name both as the row's name and as its text key, so a new sensitivity needs a
        // text under the same name. The shared limits keep the sliders comparable.
        void AddSensitivity(string name, SettingField<float> field) => rows.AddSlider(name, name, field, ControlSetting.MinSensitivity, ControlSetting.MaxSensitivity, "0.00");
    }

    private static void AddTouch(SettingRows rows)
    {
        (MobileControllerType, string)[] controllers =
        [
            (MobileControllerType.JoyStick, LocalizationManager.Get("TouchStick")),
            (MobileControllerType.Key, LocalizationManager.Get("TouchKeys")),
            (MobileControllerType.SteerWheel, LocalizationManager.Get("TouchWheel"))
        ];
        rows.AddSection("Touch", nameof(InputDeviceType.ForceTouchScreen));
        // Offers just the types listed above; a new member of MobileControllerType stays out of
        // the page until it gets an entry there.
        rows.AddChoice("ControlType", "TouchDriving", () => Setting.ControlType, value => Setting.ControlType = value, controllers);
        rows.AddOption("MobileCarControlType", "TouchSteering", () => ref Setting.MobileCarControlType);
        rows.AddOption("ZoomPress", "ZoomPress", () => ref Setting.zoomPressType);
        rows.AddOption("ButtonAffectCamera", "ButtonAffectCamera", () => ref Setting.buttonAffectCamera);
        rows.AddOption("MultiTouch", "MultiTouch", () => ref Setting.multiTouchSupport);
        rows.AddOption("GravityAssist", "GravityAssist", () => ref Setting.GravityAssist_v2);
        rows.AddOption("PitchReverse", "PitchReverse", () => ref Setting.PitchReverse);
    }
}
