namespace Vantrel.Core;

/// <summary>Remembers what a unit has put into the scene beside itself, and removes it when the unit dies or goes.</summary>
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
