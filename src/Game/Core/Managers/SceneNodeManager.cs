namespace Vantrel.Core;

/// <summary>Destroys objects and components of the scene at once, or later.</summary>
public static class SceneNodeManager
{
    /// <summary>Destroys the object a little later: at the latest in the next frame.</summary>
    public static void ObjectDestroy(EngineObject? thing) => ObjectDestroyDelay(thing, 0);

    public static void ObjectDestroyDelay(EngineObject? thing, float seconds)
    {
        if (thing is SceneObject node)
            node.Destroy(seconds);
        else if (thing is SceneComponent { IsGone: false } component)
            RemoveLater(component, seconds).Forget("Removing a component");
    }

    /// <summary>Destroys the object at once. Other code may still have a reference to it in this frame.</summary>
    public static void ObjectDestroyImmediate(EngineObject? thing)
    {
        if (thing is SceneObject node)
            node.DestroyNow();
        else if (thing is SceneComponent component)
            component.Remove();
    }

    private static async Task RemoveLater(SceneComponent component, float seconds)
    {
        await Frame.Delay(seconds, component.Object.Token);
        component.Remove();
    }
}
