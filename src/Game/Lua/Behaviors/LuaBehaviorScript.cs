namespace Vantrel.Core;

/// <summary>A script that is attached to an object of the scene: a vehicle, a gun, a part of a sight.</summary>
[StoredName("LuaBehaviorScript")]
public class LuaBehaviorScript : RecordAsset
{
    public FileAsset? script;
}

/// <summary>A script that controls a vehicle.</summary>
[StoredName("LuaControllableVehicleScript")]
public sealed class LuaControllableVehicleScript : LuaBehaviorScript;

/// <summary>The values for one instance of a script, as texts.</summary>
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
