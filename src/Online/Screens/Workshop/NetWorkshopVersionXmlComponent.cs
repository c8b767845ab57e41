namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>Tells the player that the server runs a different version of the game.</summary>
public sealed class NetWorkshopVersionXmlComponent : NetWorkshopXmlComponent
{
    public override void OnActivate() => view.VersionDialog.IsVisible = false;

    public override void AddListeners()
    {
        base.AddListeners();
        view.VersionCloseButton.Click += (_, _) => view.VersionDialog.IsVisible = false;
        Listen<NetworkWorkshopOldVersionEvent>(_ => view.VersionDialog.IsVisible = true);
    }
}
