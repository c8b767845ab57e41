namespace Vantrel.Core.MapWorkshop;

/// <summary>Shows the navigation mesh of the bots, as of the moment when the player turns it on.</summary>
public sealed class MapWorkshopNavMeshUIComponent : MapWorkshopUIComponent
{
    private SceneObject? _visualizeMesh;

    public override void OnActivate()
    {
        view.NavMeshToggle.Content = "NavMesh";
        view.NavMeshToggle.Changed += Show;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.OnMapLoaded, Hide);
    }

    public override void OnDeactivate()
    {
        view.NavMeshToggle.Changed -= Show;
        Show(false);
        base.OnDeactivate();
    }

    /// <summary>Hides the mesh when a map is loaded.</summary>
    private void Hide() => view.NavMeshToggle.Value = false;

    private void Show(bool isShown)
    {
        if (_visualizeMesh.Exists())
            _visualizeMesh.Destroy();
        _visualizeMesh = isShown ? DIYMapCreateUtil.BuildVisualizeMesh() : null;
    }
}
