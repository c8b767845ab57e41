/*
 * Builds the settings page for language, replays, cameras, sight, battle display, crew, vehicles,
 * online services and the debug tools. The base class calls AddRows from Fill, on an emptied
 * panel, when the page is first shown and again after it was invalidated; AddRows then hands the
 * same SettingRows to one helper per section. The rows work directly on the fields of the shared
 * MiscSetting, through ref-returning lambdas or getter and setter pairs, so the page keeps no copy
 * of a value. Apply is not overridden here, so a setting that must take effect elsewhere at once
 * brings its own callback, such as ApplyProxy or SetGizmo.
 */
using Avalonia.Controls;
using Vantrel.Core.DebugServer;

namespace Vantrel.Core;

/// <summary>Settings page for everything else, such as the language, cameras and the battle HUD.</summary>
public sealed class GameSettingMiscXmlComponent : GameSettingXmlComponent
{
    protected override Panel Content => view.MiscContent;

    /// <summary>
    /// Looked up on each access instead of being cached, because the lambdas below outlive AddRows
    /// and must work on the object that the manager returns when they run.
    /// </summary>
    private static MiscSetting Setting => CommonDataManager.Instance.GetMiscSetting();

    /// <summary>
    /// Two kinds of conditions decide what appears. A plain if is tested once per build, so a
    /// change shows only after the page is rebuilt. A condition passed as a lambda is left to
    /// SettingRows, which can test it again later.
    /// </summary>
    protected override void AddRows(SettingRows rows)
    {
        // The supervised edition has one language.
        rows.AddSections("MiscLanguageSection", () => !GameDataManager.isSupervisedVersion, () =>
        {
            rows.AddSection("Language", "Language");
            // The callback reads the language back through Setting.GetLang() and gets no argument,
            // so it relies on langOption having been written before it runs.
            rows.AddOption("Language", "Language", () => ref Setting.langOption, static () => LocalizationManager.ChangeLanguage(Setting.GetLang()));
        });
        rows.AddSection("MiscReplay", "Replay");
        rows.AddOption("Replay", "RecordReplays", () => ref Setting.replay_v2);
        AddCamera(rows);
        AddSight(rows);
        AddDisplay(rows);
        AddDamage(rows);
        AddCrew(rows);
        AddVehicles(rows);
        AddGizmo(rows);
        if (GameDataManager.isSupervisedVersion)
            LinkRows.AddOfficial(rows, "MiscSupervisedLinks");
        else
            LinkRows.AddCommunity(rows, "MiscLinks");
        // Without a current server the whole online section is left out, and with it the proxy and
        // account rows that AddWeb contributes.
        if (Servers.Current is not null)
            AddOnline(rows);
        AddConsole(rows);
        if (RuntimeDebugServer.IsSupportedPlatform)
            AddDebugServer(rows);
    }

    private static void AddCamera(SettingRows rows)
    {
        rows.AddSection("MiscCamera", "Camera");
        rows.AddOption("RealisticCamera", "ViewControl", () => ref Setting.realisticModeCameraControlType);
        rows.AddOption("DispersionCamera", "ViewControlScatter", () => ref Setting.dispersionModeCameraControlType);
        rows.AddOption("DirViewLock", "LockedView", () => ref Setting.directionalViewLockType);
        rows.AddOption("DirIndicatorSmooth", "SmoothCamera", () => ref Setting.isDirectionalIndicatorCameraSmoothMove);
        rows.AddOption("ClassicViewLock", "LockedViewClassic", () => ref Setting.classicViewLockType);
        // The callback does nothing while OnVehicleBlockCameraChanged is null, so the option can
        // also be changed when nobody has registered for it.
        rows.AddOption("VehicleBlockCamera", "VehicleBlocksCamera", () => ref Setting.isVehicleBlockCamera_v2,
            static () => CommonDataManager.SettingCallbacks.OnVehicleBlockCameraChanged?.Invoke());
        rows.AddOption("IntroCamera", "IntroCamera", () => ref Setting.isIntroCameraEnabled);
        rows.AddOption("ShakeFire", "ShakeOnFire", () => ref Setting.shakeCameraOnFire);
        // The condition reads the same field that the ShakeFire row above writes, so strength and
        // filter belong to the page only while shaking is on. ShakeHitSection below follows the
        // same pattern with its own field.
        rows.AddGroup("ShakeFireSection", () => Setting.shakeCameraOnFire.ToBool(), () =>
        {
            rows.AddSlider("ShakeFireIntensity", "Strength", () => ref Setting.shakeCameraOnFireIntensity, 0, 2);
            rows.AddOption("ShakeFireFilter", "ShakeFilter", () => ref Setting.shakeCameraOnFireFilter);
        });
        rows.AddOption("ShakeHit", "ShakeOnHit", () => ref Setting.shakeCameraOnHit);
        rows.AddGroup("ShakeHitSection", () => Setting.shakeCameraOnHit.ToBool(),
            () => rows.AddSlider("ShakeHitIntensity", "Strength", () => ref Setting.shakeCameraOnHitIntensity, 0, 2));
    }

    private static void AddSight(SettingRows rows)
    {
        rows.AddSection("CrossHair", "Sight");
        rows.AddOption("CrosshairType", "CrosshairType", () => ref Setting.crosshairType);
        rows.AddOption("CrosshairDisplay", "CrosshairDisplay", () => ref Setting.crosshairDisplayMode);
        rows.AddOption("ZoomPoint", "ZoomPoint", () => ref Setting.zoomPointType_v2);
        rows.AddOption("ToggleGunType", "ToggleGunType", () => ref Setting.toggleGunType);
        rows.AddOption("ZoomMuzzleFire", "ZoomMuzzleFire", () => ref Setting.zoomMuzzleFireType);
        // Tested once per build, unlike the group conditions, so the row does not react to a
        // change of IsDEGraphic until the page is rebuilt.
        if (GameDataManager.IsDEGraphic)
            rows.AddOption("AimOutline", "AimOutline", () => ref Setting.isAimOutline);
    }

    private static void AddDisplay(SettingRows rows)
    {
        rows.AddSection("Identification", "BattleDisplay");
        rows.AddOption("Minimap", "Minimap", () => ref Setting.isMinimap);
        rows.AddOption("ShowName", "ShowNames", () => ref Setting.isShowName);
        rows.AddOption("HpThickness", "HitPointBars", () => ref Setting.hpThickness);
        // IsTouchScreen is passed as a method, not called here, so SettingRows decides when to ask
        // for the answer.
        rows.AddGroup("TouchDisplay", InputActionManager.IsTouchScreen, () => rows.AddOption("RotationIndicator", "RotationIndicator", () => ref Setting.isRotationIndicator));
        rows.AddOption("ReloadInfoDisplay", "ReloadInfoDisplay", () => ref Setting.reloadInfoDisplay);
        rows.AddOption("ReloadInfoType", "ReloadInfoType", () => ref Setting.reloadInfoType);
        rows.AddOption("ATGMIcon", "MissileIcon", () => ref Setting.isATGMIcon);

        // Fetched once per build and captured by the lambdas of both groups below, so the
        // conditions and the list of choices refer to the same list.
        List<BulletIconData> sets = GameIconManager.Instance.GetBulletIconDataList();
        rows.AddGroup("IconSection", () => sets.Count > 0, () => rows.AddOption("NewBulletIcon", "NewBulletIcon", () => ref Setting.newBulletIcon));
        // A choice needs at least two sets. With no set neither row applies, with one set only the
        // switch above does, and with two or more this choice joins it while newBulletIcon is on.
        // If no set is selected, the getter reports the first one for display only;
        // bulletIconDataGuid stays unchanged until the player picks a set.
        rows.AddGroup("BulletIconRow", () => sets.Count > 1 && Setting.newBulletIcon.ToBool(), () => rows.AddChoice("BulletIcon", "BulletIconSet",
            () => GameIconManager.Instance.GetBulletIconData()?.guid ?? sets.FirstOrDefault()?.guid ?? "", guid => Setting.bulletIconDataGuid = guid,
            sets.Select(static set => (set.guid, set.displayName.GetDisplayName()))));
        rows.AddOption("SkipBattleResult", "SkipBattleResult", () => ref Setting.isSkipBattleResult);
    }

    private static void AddDamage(SettingRows rows)
    {
        rows.AddSection("Module", "Damage");
        rows.AddOption("DamageIndicator", "DamageIndicator", () => ref Setting.isDamageIndicator);
        rows.AddOption("DamageScreenEffect", "DamageScreenEffect", () => ref Setting.isDamageScreenEffect);
        rows.AddOption("ModuleReplay", "DamageReplay", () => ref Setting.isModuleReplay);
        rows.AddGroup("ModuleReplayRows", () => Setting.isModuleReplay.ToBool(), () =>
        {
            rows.AddOption("ModuleDamagedDetails", "DamageReplayDetails", () => ref Setting.isModuleDamagedDetails);
            rows.AddOption("HitPointHighlight", "DamageReplayHighlight", () => ref Setting.isHitPointHighlight);
        });
        rows.AddOption("DeathReplay", "DeathReplay", () => ref Setting.isDeathReplay);
        // The ratio starts at 0.1, so the slider cannot choose a speed of zero. The format keeps
        // two decimals: a ratio of 0.5 reads 0.50.
        rows.AddGroup("DeathReplaySpeedRow", () => Setting.isDeathReplay.ToBool(),
            () => rows.AddSlider("DeathReplaySpeed", "DeathReplaySpeed", () => ref Setting.deathReplaySpeedRatio, 0.1f, 1, "0.00"));
        // The stored value runs from 0 to 1, and the P0 format shows it as a whole percentage, so
        // 0.25 reads as 25 percent.
        rows.AddSlider("HitBoxTransparency", "HitBoxOpacity", () => ref Setting.hitBoxTransparency, 0, 1, "P0");
        rows.AddOption("DisplayDamagedModule", "DamagedModulesInReward", () => ref Setting.isDisplayDamagedModule);
    }

    private static void AddCrew(SettingRows rows)
    {
        rows.AddSection("MiscCrew", "CrewSettings");
        rows.AddOption("CommanderSystem", "Commander", () => ref Setting.commanderSystem);
        // These three details depend on the commander switch above. Turning it off does not reset
        // their fields here, so the earlier choices are still there when it is turned on again.
        rows.AddGroup("CommanderDetailSection", () => Setting.commanderSystem.ToBool(), () =>
        {
            rows.AddOption("Display3DCommander", "Display3DCommander", () => ref Setting.display3DCommander);
            rows.AddOption("CommanderFriendship", "CommanderFriendship", () => ref Setting.commanderFriendship);
            rows.AddOption("CrewBuff", "CommanderBuffs", () => ref Setting.commanderCrewBuff);
        });
        rows.AddOption("AutoSubstitute", "AutoSubstituteCrew", () => ref Setting.isAutoSubstituteCrew_v2);
    }

    /// <summary>
    /// None of these rows passes a callback, so this class notifies no other code when one of them
    /// changes.
    /// </summary>
    private static void AddVehicles(SettingRows rows)
    {
        rows.AddSection("MiscMisc", "Vehicles");
        rows.AddOption("CamoMaskSeason", "CamoInAnySeason", () => ref Setting.isCamoMaskIgnoreSeason);
        rows.AddOption("WheelOnCamo", "WheelsPainted", () => ref Setting.isWheelOnCamo);
        rows.AddOption("VehicleLight", "VehicleLights", () => ref Setting.vehicleLight);
        rows.AddOption("AutoBlinker", "AutoBlinker", () => ref Setting.isAutoBlinker);
        rows.AddOption("AutoRadar", "AutoRadarOnSpawn", () => ref Setting.autoRadarOnSpawn);
    }

    private static void AddGizmo(SettingRows rows)
    {
        rows.AddSection("GizmoSetting", "GizmoSetting");
        // These sliders take a getter and a setter instead of a ref field, because each change
        // must also reach TransformGizmoManager. Both ranges run from 0.5 to 2.
        rows.AddSlider("GizmoScale", "GizmoScale", static () => Setting.gizmoScale, static value => SetGizmo(out Setting.gizmoScale, value), 0.5f, 2, "0.00");
        rows.AddSlider("GizmoHandleLength", "GizmoHandleLength", static () => Setting.gizmoHandleLength, static value => SetGizmo(out Setting.gizmoHandleLength, value), 0.5f, 2, "0.00");
    }

    /// <summary>
    /// Writes the value straight into the field passed by reference, so one method serves both
    /// sliders. The assignment must come first: ApplySettings receives no arguments and could not
    /// learn the new value otherwise.
    /// </summary>
    private static void SetGizmo(out float setting, float value)
    {
        setting = value;
        TransformGizmoManager.Instance.ApplySettings();
    }

    private void AddOnline(SettingRows rows)
    {
        rows.AddSection("MiscOnline", "OnlineSettings");
        // The position in Servers.All is cast to EServerOption, so the first server becomes option
        // 0 and the second option 1. The order of that list must therefore match the numbers of
        // the enum. With three servers, only the first two are offered.
        if (Servers.All.Count > 1)
            rows.AddChoice("Server", "Server", static () => Setting.serverType, ChangeServer, Servers.All.Take(2).Select(static (server, i) => ((EServerOption)i, server.name)));
        rows.AddOption("GameOverlap", "ChatButton", static () => ref Setting.enableGameOverlap);
        if (AccountManager.IsConfigured)
            AddWeb(rows);
    }

    private void AddWeb(SettingRows rows)
    {
        if (Servers.Current is { mirrors.Count: > 0 } server)
        {
            // Pairs the server's own address with the first EDownloadSource value and the mirrors
            // with the following ones, so the order of the mirrors matters. Zip stops at the
            // shorter side: two mirrors need three enum values, and a mirror without a value is
            // not offered. The label is the part after the last double slash, or the whole text if
            // there is none.
            rows.AddChoice("DownloadSource", "DownloadSource", static () => Setting.downloadSource, static source => Setting.downloadSource = source,
                server.mirrors.Prepend(server.web).Zip(Enum.GetValues<EDownloadSource>(), static (mirror, source) => (source, mirror.Split("//")[^1])));
        }

        rows.AddOption("HttpProxy", "HttpProxy", () => ref Setting.httpProxyEnable, ApplyProxy);
        rows.AddGroup("HttpProxyUrlRow", static () => Setting.httpProxyEnable.ToBool(), () =>
        {
            Control row = RootUI.GetTemplate("tpl-proxy-url")!.Clone();
            TextField address = row.Part<TextField>("gen_HttpProxyUrlField");
            // Set before the handler is attached, so that filling in the stored address neither
            // applies the proxy nor saves.
            address.Value = Setting.httpProxyUrl;
            address.IsDelayed = true;
            // This row comes from a template and not from a SettingRows helper, so the handler
            // does all the work itself. The address is stored first because ApplyProxy reads it
            // from Setting. Saving does not depend on whether the address was accepted.
            address.Changed += static text =>
            {
                Setting.httpProxyUrl = text.Trim();
                ApplyProxy();
                CommonDataManager.Instance.SaveStorage();
            };
            rows.Add(row);
        });
        rows.AddGroup("DeleteAccountRow", static () => AccountManager.IsHttpLoginSucceed, () =>
            rows.AddButton("DeleteAccount", "DeleteAccount", "OpenLink", static () => AccountManager.Instance.OpenFrontend(WebPaths.DeletePage)));
    }

    /// <summary>
    /// Serves both the switch and the address field, and passes the whole MiscSetting since the two
    /// values belong together. If the handler returns false, the player sees the address in a
    /// toast; it stays in the settings, where it can be corrected.
    /// </summary>
    private static void ApplyProxy()
    {
        if (!ServerHttpHandler.ApplyProxy(Setting))
            GameDialog.ShowToast(LocalizationManager.Format("ProxyAddressWrong", Setting.httpProxyUrl));
    }

    /// <summary>Selects another server, and asks for a restart: too many running services use the old server.</summary>
    private static void ChangeServer(EServerOption region)
    {
        // Stored before the question is asked, so the choice does not wait for the answer.
        Setting.serverType = region;
        GameModeManager.Instance.AskToQuit("RestartGameWarning");
    }

    private static void AddDebugServer(SettingRows rows)
    {
        rows.AddSection("MiscDebugServer", "DebugServer");
        rows.AddOption("McpDebugServer", "DebugServerSwitch", () => ref Setting.mcpDebugServer, static () => RuntimeDebugServer.SetEnabled(Setting.mcpDebugServer.ToBool()));
        rows.AddText("McpDebugServerHint", "DebugServerHint");
        // Compares the wish with the actual state: switched on but not running means that the
        // start failed. The prompt group below looks only at IsRunning, so the two are never both
        // due.
        rows.AddGroup("McpDebugServerFailed", static () => Setting.mcpDebugServer.ToBool() && !RuntimeDebugServer.IsRunning, () => rows.AddText("McpDebugServerFailure", "DebugServerFailed"));
        rows.AddGroup("McpDebugServerPrompt", static () => RuntimeDebugServer.IsRunning, () =>
        {
            var prompt = (TextBlock)UDocUIUtil.SharedTemplate("SettingText").Clone();
            prompt.Name = "gen_McpPromptText";
            rows.Add(prompt);
            // The text is set by a refresher because it can change while the row exists. The copy
            // button asks for the prompt again instead of copying the displayed text, so the
            // clipboard gets the current one.
            rows.AddRefresher(() => prompt.Text = RuntimeDebugServer.GetAgentPrompt());
            rows.AddButton("McpCopyPrompt", "DebugServerPrompt", "Copy", static () =>
                SceneHost.Current.Service<DisplayService>().Display.Clipboard = RuntimeDebugServer.GetAgentPrompt());
        });
    }

    private void AddConsole(SettingRows rows)
    {
        rows.AddSection("MiscDebug", "DebugCode");
        Control row = RootUI.GetTemplate("tpl-debug-code")!.Clone();
        TextField code = row.Part<TextField>("gen_DebugCodeField");
        row.Part<Button>("gen_RunDebugCodeButton").Click += (_, _) =>
        {
            // Convert full-width spaces and digits, which Japanese keyboards type and which look like normal ones.
            string? problem = ConsoleCommandManager.Instance.ExecuteCommand(Diacritics.ToHalfWidth(code.Value)) switch
            {
                CommandResult.Unknown => "CommandUnknown",
                CommandResult.OnlyOffline => "CommandOnlyOffline",
                CommandResult.OnlyAlone => "CommandOnlyAlone",
                _ => null
            };
            // Quotes the text as typed, not the converted form that was executed. Results other
            // than the three above leave problem null, and then this page reports nothing.
            if (problem is not null)
                GameDialog.Tell(LocalizationManager.Format(problem, code.Value));
        };
        rows.Add(row);
    }
}
