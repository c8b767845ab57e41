/*
 * Builds the sound page: volume sliders, the choice of a voice pack, and one switch with a preview
 * button for each crew line that can be turned off. The base class hands Apply to SettingRows with
 * every build, which is how changes reach ApplySound. A change of voice also raises
 * OnVoiceOverrideChanged, so that other code can follow it.
 */
using Avalonia.Controls;
using VoiceType = Vantrel.Core.CrewVoiceManager.CrewVoiceType;

namespace Vantrel.Core;

/// <summary>Settings page for volume, the crew's voice, and which lines it speaks.</summary>
public sealed class GameSettingSoundXmlComponent : GameSettingXmlComponent
{
    protected override Panel Content => view.SoundContent;

    private static SoundSetting Setting => CommonDataManager.Instance.GetSoundSetting();

    /// <summary>Rebuilds the page, since the player may have downloaded a voice meanwhile.</summary>
    public override void OnShown() => Invalidate();

    protected override void AddRows(SettingRows rows)
    {
        rows.AddSection("Sound", "Sound");
        // Shown only if the audio output reports a problem at build time; the sliders are added
        // either way.
        if (SceneHost.Current.Service<AudioService>().Output.Problem is { } problem)
            rows.AddText("NoSound", LocalizationManager.Format("NoSound", problem));
        AddVolume("MasterVolume", () => ref Setting.masterVolume_v2);
        AddVolume("PlayerVolume", () => ref Setting.playerVolume_v2);
        AddVolume("EngineVolume", () => ref Setting.engineVolume_v2);
        AddVolume("WeaponVolume", () => ref Setting.weaponVolume_v2);
        AddVolume("VoiceVolume", () => ref Setting.voiceVolume_v2);
        AddVolume("BackgroundVolume", () => ref Setting.background_v2);

        rows.AddSection("Voice", "VoiceVolume");
        // A stored guid that matches no known voice falls back to the first entry, the voice of
        // the nation. The setting itself is not changed by that.
        rows.AddChoice("VoiceOverride", "VoicePack", static () => CrewVoiceManager.Instance.FindVoiceByGuid(Setting.voiceOverrideGuid)?.GetDescription().guid ?? "", ChooseVoice,
        [
            ("", LocalizationManager.Get("VoiceOfNation")),
            .. CrewVoiceManager.Instance.GetAllCrewVoices().Select(static pack => (pack.GetDescription().guid, pack.GetDescription().voiceName))
        ]);
        if (AccountManager.IsConfigured && !GameDataManager.isSupervisedVersion && UDocUIManager.Instance.TypeMapping.ContainsKey(UDocUIEnum.NET_WORKSHOP))
            rows.AddGroup("VoiceDownloadRow", static () => !GameModeManager.HasActiveGameMode, () => rows.AddButton("VoiceDownload", "VoiceDownload", "Browse", OpenWorkshop));
        // This method is bound while the page is built, unlike the lambdas, which look up Setting
        // when they run.
        rows.AddOption("CommanderPriorityVoice", "CommanderPriorityVoice", () => ref Setting.commanderPriorityVoice, Setting.OnVoiceOverrideChanged.Invoke);

        // The crew's last message cannot be turned off.
        foreach (VoiceType type in Enum.GetValues<VoiceType>().Where(static type => type != VoiceType.VehicleDestroyed))
            AddLine(rows, type);

        // One name serves as both row name and label key. A volume of 0.8 reads as 80 percent.
        void AddVolume(string name, SettingField<float> field) => rows.AddSlider(name, name, field, 0, 1, "P0");
    }

    protected override void Apply() => Setting.ApplySound();

    private void OpenWorkshop()
    {
        ctrl.HideForChildScreen();
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP, static workshop => workshop.CameFrom = UDocUIEnum.GAME_SETTING_PANEL);
    }

    /// <summary>
    /// The order matters: PreviewVoice is told only the line, not the pack, so the new guid must be
    /// stored and announced first.
    /// </summary>
    private static void ChooseVoice(string guid)
    {
        Setting.voiceOverrideGuid = guid;
        Setting.OnVoiceOverrideChanged.Invoke();
        CrewVoiceManager.Instance.PreviewVoice(VoiceType.StartBattle);
    }

    /// <summary>
    /// The label key uses the name of the enum value, but the switch state is kept under its
    /// number. Renaming a value thus needs a new text, and renumbering it changes which state it
    /// refers to.
    /// </summary>
    private void AddLine(SettingRows rows, VoiceType type)
    {
        Control row = rows.AddSwitch($"Voice{type}", $"VoiceLine_{type}", () => Setting.IsVoiceEnabled((int)type), isOn => Setting.SetVoiceEnabled((int)type, isOn));
        var preview = (Button)RootUI.GetTemplate("tpl-voice-preview")!.CloneInto(row.Part<Panel>("extra"));
        preview.Click += (_, _) => CrewVoiceManager.Instance.PreviewVoice(type);
    }
}
