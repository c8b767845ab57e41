namespace Vantrel.Core;

/// <summary>A script on a vehicle, gun, turret or part of a sight.</summary>
public sealed class InstanceLuaBehaviorConfig
{
    public LuaBehaviorScript? luaBehavior;
    public LuaProperty instanceLuaProperty = new();

    public bool HasLuaBehavior => luaBehavior is not null;
}
