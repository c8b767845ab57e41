/*
 * Adds names, switching on and off, and optional survival of map changes to the base pool. Init
 * comes first, as it sets the template, the name prefix and the collections. Taking a copy goes
 * through the base class, and a newly made one is registered just like those from Init.
 */
namespace Vantrel.Core;

/// <summary>Copies of one scene object, switched off while they wait.</summary>
[LuaApi(CanCreate = true)]
public sealed class SceneNodePool : GenericObjectPool<SceneObject>
{
    private readonly bool dontDestroyOnLoad;
    private string prototypeName = "";
    private int currentCount;

    public SceneNodePool() { }

    /// <param name="dontDestroyOnLoad">Whether the copies outlive the map, unless they have a parent.</param>
    public SceneNodePool(bool dontDestroyOnLoad) => this.dontDestroyOnLoad = dontDestroyOnLoad;

    public override void Init(SceneObject prototype, int count)
    {
        this.prototype = prototype;
        prototypeName = prototype.Name;
        activeObjects = [];
        inactiveObjects = new Queue<SceneObject>();
        for (int i = 0; i < Math.Min(count, MaxPrewarmed); i++)
        {
            SceneObject copy = Copy(prototype);
            // The parent is set before Register, which reads it to decide whether the copy is kept
            // across scenes.
            copy.Transform.SetParent(prototype.Transform.Parent);
            Register(copy);
            copy.Active = false;
            inactiveObjects.Enqueue(copy);
        }
    }

    public override SceneObject InstantiateObject() => InstantiateObject(out _);

    public override SceneObject InstantiateObject(out bool isNewInstance)
    {
        SceneObject taken = base.InstantiateObject(out isNewInstance);
        if (isNewInstance)
            Register(taken);
        taken.Active = true;
        return taken;
    }

    public override void DestroyObject(SceneObject? o)
    {
        if (o is null)
        {
            GameLog.Error(LogModule.Resource, "Null 资源意外回池!");
            return;
        }

        base.DestroyObject(o);
        // Detached while it waits, so that it is not destroyed along with a parent it was given in
        // use.
        if (dontDestroyOnLoad)
            o.Transform.SetParent(null, keepWorldPose: false);
        o.Active = false;
    }

    private void Register(SceneObject copy)
    {
        // Numbers start at 1 and run on after Init: with two copies made there, the next new one
        // ends in -3.
        copy.Name = $"{prototypeName}-{++currentCount}";

        // Only for root objects: a child lives as long as its parent.
        if (dontDestroyOnLoad && copy.Transform.Parent is null)
            copy.KeepAcrossScenes();
    }
}
