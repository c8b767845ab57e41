namespace Vantrel.Core;

/// <summary>A script attached to a vehicle, or to a part of a vehicle or sight.</summary>
public sealed class InstanceLuaBehaviorConfig
{
    public LuaBehaviorScript? luaBehavior;
    public LuaProperty instanceLuaProperty = new();

    public bool HasLuaBehavior => luaBehavior is not null;

    /// <summary>Runs the script on a unit. Returns null if no script is set.</summary>
    public LuaBehaviorComponent? AttachToEntity(GameEntity entity)
    {
        if (luaBehavior is null)
            return null;
        LuaBehaviorComponent behavior = entity.Add<LuaBehaviorComponent>();
        behavior.InitDynamic(luaBehavior, instanceLuaProperty);
        return behavior;
    }

    /// <summary>Runs the script on an object of the scene. Returns null if no script is set.</summary>
    public LuaBehaviorMono? AttachToRoot(SceneObject root) =>
        luaBehavior is { } script ? root.Add<LuaBehaviorMono>(behavior => behavior.Attach(script, instanceLuaProperty)) : null;
}
