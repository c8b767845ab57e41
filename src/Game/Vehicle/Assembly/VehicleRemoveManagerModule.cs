namespace Vantrel.Core;

/// <summary>Keeps track of scene objects that belong to a unit but are not part of it, and removes them when the unit dies or is removed.</summary>
public sealed class VehicleRemoveManagerModule : GameComponent
{
    private readonly List<SceneObject> _toRemove = [];

    public void Add(SceneObject thing) => _toRemove.Add(thing);

    public void Clean()
    {
        for (int i = _toRemove.Count - 1; i >= 0; i--)
            SceneNodeManager.ObjectDestroy(_toRemove[i]);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Clean();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _toRemove.Clear();
    }
}
