namespace Vantrel.Core;

/// <summary>How loud everything is.</summary>
public sealed class GameSettingSoundXmlComponent : GameSettingXmlComponent
{
    protected override void AddRows(SettingRows rows)
    {
        SoundSetting setting = CommonDataManager.Instance.GetSoundSetting();
        rows.AddSection("Sound");
        AddVolume("MasterVolume", setting.masterVolume_v2, value => setting.masterVolume_v2 = value);
        AddVolume("PlayerVolume", setting.playerVolume_v2, value => setting.playerVolume_v2 = value);
        AddVolume("EngineVolume", setting.engineVolume_v2, value => setting.engineVolume_v2 = value);
        AddVolume("WeaponVolume", setting.weaponVolume_v2, value => setting.weaponVolume_v2 = value);
        AddVolume("VoiceVolume", setting.voiceVolume_v2, value => setting.voiceVolume_v2 = value);
        AddVolume("BackgroundVolume", setting.background_v2, value => setting.background_v2 = value);

        void AddVolume(string label, float value, Action<float> change) => rows.AddSlider(label, value, 0, 1, change, "P0");
    }

    protected override void Apply() => CommonDataManager.Instance.GetSoundSetting().ApplySound();
}
