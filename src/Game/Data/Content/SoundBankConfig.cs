namespace Vantrel.Core;

public enum EBackgroundSoundType { Garage = 0 }

/// <summary>Music that plays behind a screen.</summary>
[StoredName("BackgroundSoundData")]
public sealed class BackgroundSoundData : ToolBarScriptableObject
{
    public string guid = "";

    /// <summary>The lowest comes first.</summary>
    public int priority;
    public LocalizedName localizedName = new();
    public EBackgroundSoundType soundType;
    public SoundEventRef soundReference;
}

/// <summary>Tells which sounds a sound bank holds, so that it is loaded when one of them is needed.</summary>
[StoredName("SoundBankConfig")]
public sealed class SoundBankConfig : ToolBarScriptableObject
{
    public bool isCompatibleOldVersion = true;
    public string soundBankName = "";
    public List<SoundEventRef> eventRefList = [];
    public bool loadOnAwake;

    /// <summary>The bank is a plain file of its package, not part of a bundle.</summary>
    public bool isRawBinaryFile;
    public string guid = "";

    /// <summary>The bank comes with the game.</summary>
    [NotStored] public bool isInternal;
}
