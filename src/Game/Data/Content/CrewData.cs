namespace Vantrel.Core;

/// <summary>A commander of vehicles: portraits, buffs, and skills that friendship unlocks.</summary>
[StoredName("CrewData")]
public sealed partial class CrewData : ToolBarScriptableObject, IHandleLoadedBundleInfo
{
    public string guid = "";

    /// <summary>Group of the crew member in lists.</summary>
    public string category = "";
    public LocalizedName crewName = new();
    public int age;

    /// <summary>The member's own voice, or empty.</summary>
    public string specialCrewVoiceGuid = "";
    public string vrmCharacterGuid = "";
    public int maxFriendship = 100;
    public float friendshipGrowCoff = 1;
    public LocalizedName shortCrewDescription = new();
    public LocalizedName crewDescription = new();
    public AssetProp avatarTex = new();
    public AssetProp inGameAvatarTex = new();

    /// <summary>Alternative looks of the crew member.</summary>
    public List<SkinContent> skinContents = [];
    public SerializableBuffCasterRef[] buffRefs = [];

    /// <summary>At each of these levels the player picks one skill.</summary>
    public UpgradableSkillContent[] upgradableSkillContents = [];
    public SerializableBuffCaster[] buffs = [];
}

/// <summary>One look of a crew member.</summary>
public sealed class SkinContent
{
    public LocalizedName skinName = new();
    public int friendshipRequirement;
    public AssetProp avatarTex = new();
    public AssetProp inGameAvatarTex = new();
}

public sealed class UpgradableSkillContent
{
    public FriendShipUnlockSkill[] skills = [];
}

public sealed class FriendShipUnlockSkill
{
    public int friendshipRequirement;
    public CrewSkillBuffRef crewSkillRef = new();
    public CrewSkillBuff? skillBuff;
}
