using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Cameras, and what a battle shows.</summary>
public sealed class GameSettingMiscXmlComponent : GameSettingXmlComponent
{
    protected override void AddRows(SettingRows rows)
    {
        MiscSetting setting = CommonDataManager.Instance.GetMiscSetting();
        AddCamera(rows, setting);
        AddSight(rows, setting);
        AddDisplay(rows, setting);
        AddVehicles(rows, setting);

        // Commands answer in the log, so the console is of use only to those who have switched that on.
        if (GameLog.Enabled)
            AddConsole(rows);
    }

    private static void AddConsole(SettingRows rows)
    {
        rows.AddSection("DebugCode");
        var open = new Button { Content = LocalizationManager.Get("DebugCode") };
        open.Click += static (_, _) => GameDialog.ShowInput(LocalizationManager.Get("DebugCode"), static line => ConsoleCommandManager.Instance.ExecuteCommand(line ?? ""));
        rows.Add(open);
    }

    private void AddCamera(SettingRows rows, MiscSetting setting)
    {
        rows.AddSection("Camera");
        AddViewControl("ViewControl", setting.realisticModeCameraControlType, value => setting.realisticModeCameraControlType = value);
        AddViewControl("ViewControlScatter", setting.dispersionModeCameraControlType, value => setting.dispersionModeCameraControlType = value);
        rows.AddOption("LockedView", setting.directionalViewLockType, value => setting.directionalViewLockType = value);
        rows.AddOption("SmoothCamera", setting.isDirectionalIndicatorCameraSmoothMove, value => setting.isDirectionalIndicatorCameraSmoothMove = value);
        rows.AddOption("VehicleBlocksCamera", setting.isVehicleBlockCamera_v2, value =>
        {
            setting.isVehicleBlockCamera_v2 = value;
            CommonDataManager.SettingCallbacks.OnVehicleBlockCameraChanged?.Invoke();
        });
        rows.AddOption("IntroCamera", setting.isIntroCameraEnabled, value => setting.isIntroCameraEnabled = value);
        AddShake("ShakeOnFire", setting.shakeCameraOnFire, value => setting.shakeCameraOnFire = value,
            setting.shakeCameraOnFireIntensity, value => setting.shakeCameraOnFireIntensity = value);
        if (setting.shakeCameraOnFire.ToBool())
            rows.AddOption("ShakeFilter", setting.shakeCameraOnFireFilter, value => setting.shakeCameraOnFireFilter = value);
        AddShake("ShakeOnHit", setting.shakeCameraOnHit, value => setting.shakeCameraOnHit = value,
            setting.shakeCameraOnHitIntensity, value => setting.shakeCameraOnHitIntensity = value);

        void AddViewControl(string label, ECameraControlOption value, Action<ECameraControlOption> change) =>
            rows.AddOption(label, value, change, ECameraControlOption.Classic, ECameraControlOption.DirectionIndicator, ECameraControlOption.SimplifiedDirectionIndicator);

        void AddShake(string label, EToggleOption isOn, Action<EToggleOption> toggle, float strength, Action<float> change)
        {
            rows.AddOption(label, isOn, value =>
            {
                toggle(value);
                Fill();
            });
            if (isOn.ToBool())
                rows.AddSlider("Strength", strength, 0, 2, change);
        }
    }

    private static void AddSight(SettingRows rows, MiscSetting setting)
    {
        rows.AddSection("Sight");
        rows.AddOption("CrosshairType", setting.crosshairType, value => setting.crosshairType = value);
        rows.AddOption("CrosshairDisplay", setting.crosshairDisplayMode, value => setting.crosshairDisplayMode = value);
        rows.AddOption("ZoomPoint", setting.zoomPointType_v2, value => setting.zoomPointType_v2 = value);
        rows.AddOption("ToggleGunType", setting.toggleGunType, value => setting.toggleGunType = value);
        rows.AddOption("ZoomMuzzleFire", setting.zoomMuzzleFireType, value => setting.zoomMuzzleFireType = value);
    }

    private void AddDisplay(SettingRows rows, MiscSetting setting)
    {
        rows.AddSection("BattleDisplay");
        rows.AddOption("Minimap", setting.isMinimap, value => setting.isMinimap = value);
        rows.AddOption("ShowNames", setting.isShowName, value => setting.isShowName = value);
        rows.AddOption("HitPointBars", setting.hpThickness, value => setting.hpThickness = value);
        rows.AddOption("ReloadInfoDisplay", setting.reloadInfoDisplay, value => setting.reloadInfoDisplay = value);
        rows.AddOption("ReloadInfoType", setting.reloadInfoType, value => setting.reloadInfoType = value);
        rows.AddOption("DamageIndicator", setting.isDamageIndicator, value => setting.isDamageIndicator = value);
        rows.AddOption("DamageScreenEffect", setting.isDamageScreenEffect, value => setting.isDamageScreenEffect = value);
        rows.AddOption("DeathReplay", setting.isDeathReplay, value =>
        {
            setting.isDeathReplay = value;
            Fill();
        });
        if (setting.isDeathReplay.ToBool())
            rows.AddSlider("DeathReplaySpeed", setting.deathReplaySpeedRatio, 0.1f, 1, value => setting.deathReplaySpeedRatio = value, "0.00");
        rows.AddOption("SkipBattleResult", setting.isSkipBattleResult, value => setting.isSkipBattleResult = value);
    }

    private static void AddVehicles(SettingRows rows, MiscSetting setting)
    {
        rows.AddSection("CrewAndPaint");
        rows.AddOption("Commander", setting.commanderSystem, value => setting.commanderSystem = value);
        rows.AddOption("AutoSubstituteCrew", setting.isAutoSubstituteCrew_v2, value => setting.isAutoSubstituteCrew_v2 = value);
        rows.AddOption("CamoInAnySeason", setting.isCamoMaskIgnoreSeason, value => setting.isCamoMaskIgnoreSeason = value);
        rows.AddOption("WheelsPainted", setting.isWheelOnCamo, value => setting.isWheelOnCamo = value);
    }
}
