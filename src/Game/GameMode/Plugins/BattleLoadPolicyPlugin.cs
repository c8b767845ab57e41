namespace Vantrel.Core;

/// <summary>Loads at full speed while the player has no unit to control, and otherwise gives priority to the frame rate.</summary>
public sealed class BattleLoadPolicyPlugin : GameModePlugin
{
    private bool _isFastLane;

    protected override void OnStart()
    {
        Listen<LocalPawnChangedEvent>(OnLocalPawnChanged);
        SetFastLane(!LocalPlayerController.HasPossessedPawn);
    }

    protected override void OnStop()
    {
        SetFastLane(false);
    }

    private void OnLocalPawnChanged(LocalPawnChangedEvent change) => SetFastLane(change.pawn is null);

    private void SetFastLane(bool held)
    {
        if (held == _isFastLane)
            return;

        _isFastLane = held;
        if (held)
            AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
        else
            AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
    }
}
