/*
 * Records edits to parts of the campaign as values from before and after, so that they can be
 * undone and redone. A command must be constructed before the edit, because its field initializers
 * read the old values. CaptureResult must run after the edit to read the new ones, which
 * HasChanged then compares with the old. Undo and redo write a whole recorded value back to the
 * same object, replacing whatever it holds by then.
 */
using VehiclePreset = Vantrel.Core.CommonData.HistoricalPreset.VehiclePreset;

namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Base class of commands that edit the content of one part of the campaign.</summary>
public abstract class CampaignDataEditCommand<TOwner, TData>(TOwner target) : CampaignFieldEditCommand
    where TOwner : class, ICampaignDataOwner<TData>
    where TData : struct, IEquatable<TData>
{
    private readonly TData _before = target.Data;
    /// <summary>
    /// Only initializers use the constructor parameter, so this field is the command's one
    /// reference to the target and can be cleared.
    /// </summary>
    private TOwner? _target = target;
    private TData _after;

    public override void CaptureResult() => _after = _target!.Data;
    public override bool HasChanged() => !_before.Equals(_after);
    public override void OnRollExecute(HistoricalGameMode gameMode) => _target!.Data = _before;
    /// <summary>
    /// Undo, redo and CaptureResult fail on the null target after this; HasChanged still works,
    /// since it needs only the two values.
    /// </summary>
    public override void Dispose() => _target = null;

    protected override void Redo() => _target!.Data = _after;
}

public sealed class CampaignSceneObjectEditCommand(CampaignSceneObjectDefinition target)
    : CampaignDataEditCommand<CampaignSceneObjectDefinition, CampaignSceneObjectData>(target);

public sealed class CampaignReinforcementEditCommand(CampaignForceGroupDefinition target)
    : CampaignDataEditCommand<CampaignForceGroupDefinition, CampaignForceGroupData>(target);

public sealed class CampaignStageEditCommand(CampaignStageDefinition target) : CampaignDataEditCommand<CampaignStageDefinition, CampaignStageData>(target);

public sealed class CampaignActionEditCommand(CampaignStageActionDefinition target)
    : CampaignDataEditCommand<CampaignStageActionDefinition, CampaignActionData>(target);

/// <summary>Changes the number of a vehicle in a reinforcement group.</summary>
public sealed class CampaignVehicleCountCommand(CampaignVehicleDefinition vehicle) : CampaignFieldEditCommand
{
    /// <summary>
    /// If the count goes from 2 to 5, undo writes 2 and redo writes 5, not a difference of 3.
    /// </summary>
    private readonly int _before = vehicle.count;
    private int _after;

    public override void CaptureResult() => _after = vehicle.count;
    public override bool HasChanged() => _before != _after;
    public override void OnRollExecute(HistoricalGameMode gameMode) => vehicle.count = _before;

    protected override void Redo() => vehicle.count = _after;
}

/// <summary>Changes the side and number of a vehicle in the initial forces.</summary>
public sealed class CampaignInitialVehicleEditCommand(VehiclePreset vehicle) : CampaignFieldEditCommand
{
    private readonly (TeamManager.Team Team, int Count) _before = (vehicle.ownerTeam, vehicle.count);
    private (TeamManager.Team Team, int Count) _after;

    public override bool AffectsCampaignDocument() => false;

    public override void CaptureResult() => _after = (vehicle.ownerTeam, vehicle.count);
    /// <summary>
    /// Tuples compare member by member, so a new side with the same count is a change too.
    /// </summary>
    public override bool HasChanged() => _before != _after;
    public override void OnRollExecute(HistoricalGameMode gameMode) => (vehicle.ownerTeam, vehicle.count) = _before;

    protected override void Redo() => (vehicle.ownerTeam, vehicle.count) = _after;
}
