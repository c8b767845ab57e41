namespace Vantrel.Core;

/// <summary>Texts and icon of a skill for displays.</summary>
public interface ISkillConfig
{
    string GetSkillDisplayName();
    string GetSkillDescription();
    Texture? GetSkillIcon();
}

/// <summary>Parameters of a skill, which also create its instances.</summary>
public abstract class AbstractSkillConfig : ISkillConfig
{
    public string customSkillIconGuid = "";
    /// <summary>Format version of the record. A skill with another version than <see cref="GetVersion"/> has no effect.</summary>
    public int version;

    /// <summary>The assets that belong to the skill.</summary>
    [field: NotStored] public SafeRefAssetProvider safeRefAssetProvider { get; set; } = new();

    protected static BuiltInIconConfig Icons => GameRoot.GlobalCoreConfig.builtInIconConfig;

    public abstract Texture? GetDefaultSkillIcon();

    public abstract string GetSkillDisplayName();

    public abstract string GetSkillDescription();

    public abstract AbstractSkill GetInstance();

    /// <summary>Whether a unit of this kind can have the skill.</summary>
    public virtual bool TryRegisterSkill(IBuffReceiver? receiver) => receiver is VehicleInitSystem;

    public virtual int GetVersion() => 3;

    /// <summary>Whether the skill works only offline, since it is not synchronised.</summary>
    public virtual bool IsOfflineModeSkill() => false;

    public Texture? GetSkillIcon() => (customSkillIconGuid.Length > 0 ? GameIconManager.Instance.GetSkillIcon(customSkillIconGuid) : null) ?? GetDefaultSkillIcon();
}

public enum EInitialCdType { Ready = 0, NotReady = 1, CustomRatio = 2 }

/// <summary>Parameters of an active skill, which the player triggers.</summary>
public abstract class AbstractPositiveSkillConfig : AbstractSkillConfig
{
    /// <summary>State of the cooldown when the unit gets the skill: ready, not ready, or a fraction.</summary>
    public EInitialCdType initialCdType;
    public float customInitialCdRatio;
    /// <summary>Cooldown in seconds.</summary>
    public float coolDownTime = 15;
    public bool hasSkillReadyVoice;
    public string skillReadyVoiceSndxGuid = "";
    public bool hasSkillReleaseVoice;
    public string skillReleaseVoiceSndxGuid = "";

    public string GetCdDescription() => LocalizationManager.Format("CdDescription", coolDownTime);
}

/// <summary>Parameters of a passive skill.</summary>
public abstract class AbstractPassiveSkillConfig : AbstractSkillConfig;
