namespace Vantrel.Core;

/// <summary>Volumes, and which of the crew's voices speak.</summary>
[LuaApi(IsCopied = true)]
public sealed class SoundSetting
{
    /// <summary>Messages about the turret are so frequent that they are off by default.</summary>
    private const int TurretState = (int)CrewVoiceManager.CrewVoiceType.TurretState;

    /// <summary>The crew voices that speak instead of those of the vehicle's nation.</summary>
    public string voiceOverrideGuid = "";
    [ValueRange(0, 1)] public float masterVolume_v2 = 1;
    [ValueRange(0, 1)] public float engineVolume_v2 = 1;
    [ValueRange(0, 1)] public float weaponVolume_v2 = 1;
    [ValueRange(0, 1)] public float voiceVolume_v2 = 1;
    [ValueRange(0, 1)] public float playerVolume_v2 = 1;
    [ValueRange(0, 1)] public float background_v2 = 1;
    public EToggleOption commanderPriorityVoice = EToggleOption.opened;
    public List<VoiceToggleEntry> voiceToggles = [];

    /// <summary>Raised when the choice of voices has changed. Code that changes it must raise this event.</summary>
    [field: NotStored]
    public StableEvent OnVoiceOverrideChanged { get; } = new();

    /// <param name="type">A kind of call, as its number.</param>
    public bool IsVoiceEnabled(int type) => voiceToggles.Find(toggle => toggle.type == type)?.enabled ?? type != TurretState;

    /// <summary>Does not save the settings: the caller does.</summary>
    public void SetVoiceEnabled(int type, bool enabled)
    {
        if (voiceToggles.Find(toggle => toggle.type == type) is { } known)
            known.enabled = enabled;
        else
            voiceToggles.Add(new VoiceToggleEntry { type = type, enabled = enabled });
    }

    /// <summary>Applies the volumes.</summary>
    [NotForLua]
    public void ApplySound()
    {
        SndxManager sound = SndxManager.Instance;
        sound.SetVCAVolume(SndxVCAConst.MASTER, masterVolume_v2);
        sound.SetVCAVolume(SndxVCAConst.ENGINES, engineVolume_v2);
        sound.SetVCAVolume(SndxVCAConst.WEAPONS, weaponVolume_v2);
        sound.SetVCAVolume(SndxVCAConst.VOICES, voiceVolume_v2);
        sound.SetVCAVolume(SndxVCAConst.PLAYERS, playerVolume_v2);
        sound.SetVCAVolume(SndxVCAConst.BACKGROUNDS, background_v2);
    }
}

/// <summary>The player's choice for one type of message, as in "Reloaded!".</summary>
public sealed class VoiceToggleEntry
{
    public int type;
    public bool enabled;
}
