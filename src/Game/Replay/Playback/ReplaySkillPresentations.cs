namespace Vantrel.Core.Replay;

/// <summary>The visible effects of a skill besides its icon.</summary>
public interface IReplaySkillPresentation : IDisposable
{
    /// <summary>False if the unit does not have the skill.</summary>
    bool TrySetup(VehicleInitSystem vehicle, ReplayTankPawnDriver driver, string commanderCrewGuid, IReadOnlyList<int> commanderSkillIndices, ReplaySkillConfigResolver configResolver);

    void OnBuffState(EBuffTypeId type, bool isActive);
}

/// <summary>Registry of the skill presentations. Each class needs an entry here.</summary>
public sealed class ReplaySkillPresentationRegistry
{
    private readonly Func<IReplaySkillPresentation>[] _factories = [static () => new ReplayWeaponSupportPresentation()];

    /// <summary>Adds a presentation for each registered skill that the unit has.</summary>
    public void Create(
        VehicleInitSystem vehicle, ReplayTankPawnDriver driver, string commanderCrewGuid, IReadOnlyList<int> commanderSkillIndices,
        ReplaySkillConfigResolver configResolver, List<IReplaySkillPresentation> results) => results.AddRange(_factories.Select(static create => create())
            .Where(skill => skill.TrySetup(vehicle, driver, commanderCrewGuid, commanderSkillIndices, configResolver)));
}

/// <summary>Finds the skill that a unit had in the battle.</summary>
public sealed class ReplaySkillConfigResolver
{
    /// <summary>Finds a skill of this kind: the commander's, or else that of the equipment or the vehicle itself. Null if there is none.</summary>
    public T? Resolve<T>(BaseInitSystem vehicle, string commanderCrewGuid, IReadOnlyList<int> commanderSkillIndices) where T : AbstractSkillConfig
    {
        if (CrewManager.Instance.TryGetCrew(commanderCrewGuid, out CrewData? commander))
        {
            foreach ((UpgradableSkillContent tier, int picked) in commander.upgradableSkillContents.Zip(commanderSkillIndices))
            {
                if (picked >= 0 && picked < tier.skills.Length && tier.skills[picked].crewSkillRef.TryGetStatic(out CrewSkillBuff? skill) && TryResolve(skill, out T? config))
                    return config;
            }
        }

        IEnumerable<SerializableBuffCasterRef> own = (vehicle as VehicleInitSystem)?.vehicleTextData?.buffRefs ?? [];
        foreach (SerializableBuffCasterRef reference in vehicle.equipmentBuffDataList.SelectMany(static equipment => equipment.buffRefs).Concat(own))
        {
            if (reference.TryGetStatic(out SerializableBuffCaster? buff) && TryResolve(buff, out T? config))
                return config;
        }

        return null;
    }

    private static bool TryResolve<T>(IBuffCaster buff, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? config) where T : AbstractSkillConfig =>
        BuffCatalog.TryResolveSkillConfig(buff, out config);
}
