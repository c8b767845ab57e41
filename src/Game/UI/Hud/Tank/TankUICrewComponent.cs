namespace Vantrel.Core;

/// <summary>The face of the vehicle's commander.</summary>
public sealed class TankUICrewComponent : TankUIComponent
{
    private CancellationTokenSource? _load;

    public override void OnActivate()
    {
        base.OnActivate();
        CrewData? commander = vehicleInitSystem.commanderCrewData.Get();
        view.commanderCrewBar.IsVisible = commander is not null;
        if (commander is null)
            return;

        _load = new CancellationTokenSource();
        LoadCommander(commander, _load.Token).Forget("The commander's portrait");
    }

    public override void OnDeactivate()
    {
        _load?.Cancel();
        _load?.Dispose();
        _load = null;
        base.OnDeactivate();
    }

    private async Task LoadCommander(CrewData commander, CancellationToken token)
    {
        Texture? portrait = await CrewManager.Instance.AsyncLoadInGameAvatar(commander);
        if (!token.IsCancellationRequested)
            view.commanderCrew.Sprite = UiSprite.Of(portrait);
    }
}
