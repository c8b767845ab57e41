namespace Vantrel.Core;

/// <summary>What screens say about a skill.</summary>
public interface ISkillConfig
{
    string GetSkillDisplayName();
    string GetSkillDescription();
    Texture? GetSkillIcon();
}

/// <summary>What a skill is like. The skill itself is made from it.</summary>
public abstract class AbstractSkillConfig : ISkillConfig
{
    public string customSkillIconGuid = "";
    /// <summary>Of the form in which it was written. A skill of another form than <see cref="GetVersion"/> does nothing.</summary>
    public int version;

    /// <summary>The assets that came with it.</summary>
    [field: NotStored] public SafeRefAssetProvider safeRefAssetProvider { get; set; } = new();

    protected static BuiltInIconConfig Icons => GameRoot.GlobalCoreConfig.builtInIconConfig;

    public abstract Texture? GetDefaultSkillIcon();

    public abstract string GetSkillDisplayName();

    public abstract string GetSkillDescription();

    public abstract AbstractSkill GetInstance();

    /// <summary>Whether such a unit can have it.</summary>
    public virtual bool TryRegisterSkill(IBuffReceiver? receiver) => receiver is VehicleInitSystem;

    public virtual int GetVersion() => 3;

    /// <summary>It works only where nobody else has to be told of it.</summary>
    public virtual bool IsOfflineModeSkill() => false;

    public Texture? GetSkillIcon() => (customSkillIconGuid.Length > 0 ? GameIconManager.Instance.GetSkillIcon(customSkillIconGuid) : null) ?? GetDefaultSkillIcon();
}

public enum EInitialCdType { Ready = 0, NotReady = 1, CustomRatio = 2 }

/// <summary>Of a skill that the player calls.</summary>
public abstract class AbstractPositiveSkillConfig : AbstractSkillConfig
{
    /// <summary>Whether it is ready when the unit arrives, or which share of the wait is over by then.</summary>
    public EInitialCdType initialCdType;
    public float customInitialCdRatio;
    /// <summary>Seconds from one use to the next.</summary>
    public float coolDownTime = 15;
    public bool hasSkillReadyVoice;
    public string skillReadyVoiceSndxGuid = "";
    public bool hasSkillReleaseVoice;
    public string skillReleaseVoiceSndxGuid = "";

    public string GetCdDescription() => LocalizationManager.Format("CdDescription", coolDownTime);
}

/// <summary>Of a skill that works by itself.</summary>
public abstract class AbstractPassiveSkillConfig : AbstractSkillConfig;
