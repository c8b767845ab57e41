namespace Vantrel.Core;

/// <summary>How fast the view turns, and what helps the hand.</summary>
public sealed class GameSettingControlXmlComponent : GameSettingXmlComponent
{
    private const float Slowest = 0.1f, Fastest = 3;

    protected override void AddRows(SettingRows rows)
    {
        ControlSetting setting = CommonDataManager.Instance.GetControlSetting();
        rows.AddSection("Sensitivity");
        AddSensitivity("NormalSensitivity", setting.NormalSensitivity, value => setting.NormalSensitivity = value);
        AddSensitivity("ZoomSensitivity", setting.ZoomSensitivity, value => setting.ZoomSensitivity = value);
        AddSensitivity("IndicatorSensitivity", setting.groundDirectionIndicatorSensitive, value => setting.groundDirectionIndicatorSensitive = value);
        AddSensitivity("LockSensitivity", setting.GroundLockSensitivity, value => setting.GroundLockSensitivity = value);

        rows.AddSection("Control");
        rows.AddOption("InputDevice", setting.InputDeviceType, value => setting.InputDeviceType = value,
            InputDeviceType.AutoDetect, InputDeviceType.ForceKeyboardMouse, InputDeviceType.ForceGamePad, InputDeviceType.ForceTouchScreen);
        rows.AddOption("InputGuidance", setting.InputGuidance, value => setting.InputGuidance = value);
        rows.AddOption("DynamicFieldOfView", setting.dynamicCameraFOV, value => setting.dynamicCameraFOV = value);

        void AddSensitivity(string label, float value, Action<float> change) => rows.AddSlider(label, value, Slowest, Fastest, change, "0.00");
    }
}
