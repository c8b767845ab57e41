/*
 * Supplies the base class's numbered buttons with the crew members who can be substituted or
 * reverted, and turns a choice into a buff, during which the base class parks the buttons.
 */
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>Lets the player send a crew member to the post of a casualty, or back.</summary>
public sealed class VehicleBaseSubstituteCrewComponent : VehicleBaseModulePickComponent
{
    private static readonly Color Substitute = new(1, 0, 0), Revert = new(0, 1, 1);

    public override ENumericalKeyType KeyType => ENumericalKeyType.SubstituteCrew;
    protected override bool IsBusy => Vehicle.VehicleBuffContainer?.GetBuff<VehicleModuleCrewSubstituteBuff>() is not null;
    protected override bool TintsIcons => true;

    private VehicleModuleCrewManager? Crew => Vehicle.ModuleManager is { } manager && manager.TryGetCrewManager(out VehicleModuleCrewManager? crew) ? crew : null;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ToggleCrewUIEvent>(OnToggle);
    }

    /// <summary>
    /// Substitutions come first: if the list opens with two of them and one revert, they get the
    /// numbers 1, 2 and 3.
    /// </summary>
    protected override IEnumerable<(InternalModule Module, Color State)> GetChoices() => Crew is not { } crew
        ? []
        : crew.CanSubstitutableCrewList().Select(static man => (man, Substitute)).Concat(crew.CanRevertibleCrewList().Select(static man => (man, Revert)));

    protected override void Choose(InternalModule man)
    {
        // The direction follows from the man's state at the moment of choice, not from the colour
        // his button had.
        bool isTaken = man.Component!.SubstituteInternalModule is not null;
        // A manager exists here, because without one GetChoices offers nobody to choose.
        Vehicle.ModuleManager!.AddSubstituteCrewBuff(man, isTaken ? ECrewSubstituteType.RevertSubstitute : ECrewSubstituteType.Substitute);
    }

    private void OnToggle(ToggleCrewUIEvent toggle) => SetOpen(toggle.IsShow);
}
