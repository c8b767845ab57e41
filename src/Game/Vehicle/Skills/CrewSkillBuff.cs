/*
 * Runs the skill described by a stored configuration for as long as the buff stays on a unit.
 * ApplyBuff checks the configuration, then creates and starts the skill, OnQuarterTick passes
 * ticks on to it, and RemoveBuff ends it. They share _skillInstance, which stays null if ApplyBuff
 * refuses, so that the other two then do nothing. Names, description and icon come from the
 * configuration and need no running skill.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Adds a skill to a unit, for example that of a crew member.</summary>
[StoredName("Vantrel.Core.CrewSkillBuff")]
public sealed class CrewSkillBuff : SerializableBuffCaster, ISkillConfig, ISafeAssetHandler, IQuarterTickBuff
{
    /// <summary>Overrides the skill's own name, unless empty.</summary>
    public LocalizedName title = new();
    public LocalizedName description = new();
    public AbstractSkillConfig? crewSkill;

    [NotStored] private AbstractSkill? _skillInstance;

    public AbstractSkillConfig? SkillConfig => GetCrewSkillConfig();

    /// <summary>
    /// Goes to crewSkill directly, so a skill with another format version still exposes its
    /// provider. Without a skill, each read creates a new provider that is not kept, and a write
    /// has no effect.
    /// </summary>
    SafeRefAssetProvider ISafeAssetHandler.safeRefAssetProvider
    {
        get => crewSkill?.safeRefAssetProvider ?? new SafeRefAssetProvider();
        set => crewSkill?.safeRefAssetProvider = value;
    }

    /// <summary>The skill's parameters; null without a skill, or if they have another format version.</summary>
    public AbstractSkillConfig? GetCrewSkillConfig() => crewSkill is { } skill && skill.version == skill.GetVersion() ? skill : null;

    public bool TryGetSkillInstance([NotNullWhen(true)] out AbstractSkill? skill) => (skill = _skillInstance) is not null;

    public string GetSkillDisplayName() =>
        SkillConfig is not { } skill ? LocalizationManager.Get("SkillIncompatible") :
        title.GetDisplayName() is { Length: > 0 } own ? own :
        skill.GetSkillDisplayName();

    public string GetSkillDescription() => SkillConfig is { } skill
        ? GameTextUtil.Combine(TextSeparateType.NewLine,
            [(skill as AbstractPositiveSkillConfig)?.GetCdDescription(), description.GetDisplayName(), skill.GetSkillDescription()])
        : LocalizationManager.Get("SkillIncompatibleDescription");

    public Texture? GetSkillIcon() => SkillConfig?.GetSkillIcon();

    public override string GetBuffDisplayName() => GetSkillDisplayName();

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        // TryRegisterSkill comes last, so a replayed or displayed unit, or an offline skill
        // outside offline mode, never reaches it.
        if (receiver is BaseInitSystem { IsReplayed: true } or BaseInitSystem { IsOnShow: true } || SkillConfig is not { } config || config.IsOfflineModeSkill() && !GameDataManager.OfflineMode.Get() || !config.TryRegisterSkill(receiver))
            return;

        // Set before StartSkill, so TryGetSkillInstance already finds the skill while it starts.
        _skillInstance = config.GetInstance();
        _skillInstance.StartSkill(receiver, config);
        if (_skillInstance is IPositiveSkill called)
            called.CompleteCoolDown(called.GetInitialCdRatio());
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        _skillInstance?.StopSkill(receiver, isInterrupt);
        _skillInstance?.Dispose();
        // Makes a repeated removal or a later tick do nothing.
        _skillInstance = null;
    }

    public void OnQuarterTick(float deltaTime) => (_skillInstance as IQuarterTickSkill)?.OnQuarterTick(deltaTime);
}

public sealed class CrewSkillBuffRef : SafeRef<CrewSkillBuff>;
