namespace Vantrel.Core;

/// <summary>The face of the vehicle's commander.</summary>
public sealed class TankUICrewComponent : TankUIComponent
{
    private readonly Lifetime _load = new();

    public override void OnActivate()
    {
        base.OnActivate();
        CrewData? commander = vehicleInitSystem.commanderCrewData.Get();
        view.commanderCrewBar.IsVisible = commander is not null;
        if (commander is not null)
            LoadCommander(commander, _load.Begin()).Forget("The commander's portrait");
    }

    public override void OnDeactivate()
    {
        _load.End();
        base.OnDeactivate();
    }

    private async Task LoadCommander(CrewData commander, CancellationToken token)
    {
        Texture? portrait = await CrewManager.Instance.AsyncLoadInGameAvatar(commander);
        if (!token.IsCancellationRequested)
            view.commanderCrew.Sprite = UiSprite.Of(portrait);
    }
}
