namespace Vantrel.Core;

/// <summary>A vehicle controller written in Lua, alone or in addition to another one.</summary>
public sealed class LuaVehicleControllerParameter
{
    public bool isLua;
    public bool isLuaControllerEnabled;
    public LuaControllableVehicleInstanceData luaControllableVehicle = new();

    public bool isLuaComponentsShown => isLua || isLuaControllerEnabled;

    public LuaVehicleControllerParameter Clone() => (LuaVehicleControllerParameter)MemberwiseClone();
}
