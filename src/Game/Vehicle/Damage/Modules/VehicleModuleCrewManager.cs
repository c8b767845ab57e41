namespace Vantrel.Core;

public enum ECrewSubstituteType { Substitute = 0, RevertSubstitute = 1 }

public struct VehicleModuleCrewManagerConfig
{
    /// <summary>The unit's modules. Those that are not crewmen are ignored.</summary>
    public IReadOnlyList<InternalModule>? CrewModules;
}

/// <summary>Manages the living crewmen who substitute for dead ones.</summary>
public sealed class VehicleModuleCrewManager : GameComponent<VehicleModuleCrewManagerConfig>
{
    private readonly List<InternalModule> _crew = [];

    /// <summary>The dead crewmen without a substitute, if somebody is free to take over.</summary>
    public InternalModule[] CanSubstitutableCrewList() =>
        _crew.Exists(IsFree) ? [.. _crew.Where(static man => man.Component is { SubstituteInternalModule: null } component && component.IsModuleDestroyed())] : [];

    /// <summary>The dead crewmen who have a substitute.</summary>
    public InternalModule[] CanRevertibleCrewList() => [.. _crew.Where(static man => man.Component?.SubstituteInternalModule is not null)];

    /// <summary>The crewmen who could substitute for a dead one.</summary>
    public InternalModule[] GetCandidateCrewList(InternalModule killedCrew) => [.. _crew.Where(man => man != killedCrew && IsFree(man))];

    public void SubstituteCrew(InternalModule killedCrew, InternalModule canSubstituteCrew)
    {
        if (!killedCrew.IsCrew)
        {
            GameLog.Error(LogModule.Vehicle, "Can not substitute a non crew module");
            return;
        }

        if (killedCrew.Component!.SubstituteInternalModule is not null)
        {
            GameLog.Error(LogModule.Vehicle, "Can not substitute a crew that has substitute crew");
            return;
        }

        killedCrew.Component.SubstituteInternalModule = canSubstituteCrew;
        canSubstituteCrew.Component!.BeSubstituteInternalModule = killedCrew;
    }

    /// <summary>Sends the substitute back to his own post.</summary>
    public void RevertSubstituteCrew(InternalModule killedCrew)
    {
        if (killedCrew.Component?.SubstituteInternalModule is not { } substitute)
            return;

        killedCrew.Component.SubstituteInternalModule = null;
        if (substitute.Component is { } component)
            component.BeSubstituteInternalModule = null;
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _crew.AddRange((Config.CrewModules ?? []).Where(static module => module.IsCrew));
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach (InternalModule man in _crew)
        {
            Listen(man.Component!.OnStateChanged, OnCrewChanged);
        }
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _crew.ForEach(RevertSubstituteCrew);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _crew.Clear();
    }

    private static bool IsFree(InternalModule man) => man.Component is { BeSubstituteInternalModule: null } component && !component.IsModuleDestroyed();

    /// <summary>A healed crewman gets his post back, and a dead one gives up the post that he had taken over.</summary>
    private void OnCrewChanged(InternalModule man)
    {
        if (!man.Component!.IsModuleDestroyed())
            RevertSubstituteCrew(man);
        else if (man.Component.BeSubstituteInternalModule is { } killed)
            RevertSubstituteCrew(killed);
    }
}
