namespace Vantrel.Engine;

/// <summary>Draws the plants of a map. Kinds can have simpler LODs for greater distances.</summary>
public sealed class PlantRenderer : SceneComponent
{
    private readonly List<PlantInstances> _stands = [];
    private readonly List<(PlantKind Kind, int Number)> _hidden = [];
    private RenderWorld? _world;

    /// <summary>The plants of the map. Their positions are relative to this object's.</summary>
    [Stored] public PlantCover? Cover { get; set { field = value; Rebuild(); } }

    [Stored] public ShadowMode Shadows { get; set; } = ShadowMode.On;

    /// <summary>Hides one plant. The cover, which other scenes may share, stays as it is.</summary>
    public void Hide(PlantKind kind, int number)
    {
        _hidden.Add((kind, number));
        _stands.Find(stand => stand.Kind == kind)?.Hide(number);
    }

    /// <summary>Shows all hidden plants again.</summary>
    public void ShowAll()
    {
        if (_hidden.Count == 0)
            return;

        _hidden.Clear();
        Rebuild();
    }

    protected override void OnEnabled()
    {
        _world = Object.Host.Service<RenderPipeline>().World;
        Rebuild();
    }

    protected override void OnDisabled()
    {
        Clear();
        _world = null;
    }

    private void Rebuild()
    {
        Clear();
        if (_world is not { IsDrawn: true } || Cover is null)
            return;

        foreach (PlantKind kind in Cover.Kinds)
        {
            if (kind.Material is null || kind.Levels.Count == 0 || kind.Count == 0)
                continue;

            var stand = new PlantInstances(kind, kind.Material, Transform.Position) { Layer = Object.Layer, Shadows = Shadows };
            foreach ((_, int number) in _hidden.Where(plant => plant.Kind == kind))
                stand.Hide(number);
            _stands.Add(stand);
            _world.Add(stand);
        }
    }

    private void Clear()
    {
        foreach (PlantInstances stand in _stands)
            _world!.Remove(stand);
        _stands.Clear();
    }
}
