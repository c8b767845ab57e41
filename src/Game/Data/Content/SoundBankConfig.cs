namespace Vantrel.Core;

public enum EBackgroundSoundType { Garage = 0 }

/// <summary>Background music of a screen.</summary>
[StoredName("BackgroundSoundData")]
public sealed class BackgroundSoundData : ToolBarScriptableObject
{
    public string guid = "";

    /// <summary>The music with the lowest number is the default.</summary>
    public int priority;
    public LocalizedName localizedName = new();
    public EBackgroundSoundType soundType;
    public SoundEventRef soundReference;
}

/// <summary>Lists the sounds in a sound bank, so that the bank of a sound can be found.</summary>
[StoredName("SoundBankConfig")]
public sealed class SoundBankConfig : ToolBarScriptableObject
{
    public bool isCompatibleOldVersion = true;
    public string soundBankName = "";
    public List<SoundEventRef> eventRefList = [];
    public bool loadOnAwake;

    /// <summary>Whether the bank is a separate file of its package, not part of a bundle.</summary>
    public bool isRawBinaryFile;
    public string guid = "";

    /// <summary>Whether the bank is read from the folder of the game's own sounds.</summary>
    [NotStored] public bool isInternal;
}
