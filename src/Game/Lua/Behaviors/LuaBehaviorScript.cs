namespace Vantrel.Core;

/// <summary>A script that runs on one thing in the scene: a vehicle, a gun, a part of a sight.</summary>
[StoredName("LuaBehaviorScript")]
public class LuaBehaviorScript : RecordAsset
{
    public FileAsset? script;
}

/// <summary>A script that drives a vehicle.</summary>
[StoredName("LuaControllableVehicleScript")]
public sealed class LuaControllableVehicleScript : LuaBehaviorScript;

/// <summary>The values that one use of a script gets, each a text that Lua reads.</summary>
public sealed class LuaProperty
{
    public Value[] values = [];

    public struct Value
    {
        public string name;
        public string value;
    }
}

public sealed class LuaControllableVehicleInstanceData
{
    public LuaControllableVehicleScript? luaControllableVehicle;
    public LuaProperty instanceLuaProperty = new();
}
