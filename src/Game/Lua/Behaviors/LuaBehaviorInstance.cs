using System.Globalization;
using System.Runtime.CompilerServices;

namespace Vantrel.Core;

/// <summary>An instance of a behaviour script: its own table, which inherits from the one that the script returns.</summary>
internal sealed class LuaBehaviorInstance
{
    private static readonly ConditionalWeakTable<LuaBehaviorScript, LuaTable> Classes = [];

    private readonly LuaModOwner _owner;
    private bool _isStarted;

    private LuaBehaviorInstance(LuaTable table, LuaModOwner owner)
    {
        Table = table;
        _owner = owner;
    }

    public LuaTable Table { get; }

    /// <summary>Creates the table. Its OnStarted is called at the first tick, when all its fields have been set.</summary>
    /// <param name="anchor">The transform that the script is attached to.</param>
    /// <param name="package">The vehicle's package.</param>
    /// <returns>Null if the script has failed or is suspended.</returns>
    public static LuaBehaviorInstance? Create(LuaBehaviorScript script, LuaProperty property, Transform? anchor, LoadedBundleInfo? package)
    {
        LuaMod mod = LuaMod.Of(package, NameOf(script));
        LuaModOwner owner = mod.Begin(isBehavior: true);
        try
        {
            LuaTable table = AssetBundleManager.LuaEnv.CreateInstance(ClassOf(script, mod));
            table.Owner = owner;
            table.Set("transform", anchor);
            table.Set("sceneObject", anchor?.Object);
            foreach (LuaProperty.Value value in property.values)
                table.Set(value.name, Parse(value.value));
            return new LuaBehaviorInstance(table, owner);
        }
        catch (LuaException)
        {
            owner.End();
            return null;
        }
    }

    public void Update(float dt)
    {
        Start();
        Table.Call("OnUpdated", dt);
    }

    public void FixedUpdate(float step)
    {
        Start();
        Table.Call("OnFixedUpdated", step);
    }

    public void LateUpdate(float dt)
    {
        Start();
        Table.Call("OnLateUpdated", dt);
    }

    public void End()
    {
        if (_isStarted)
            Table.Call("OnDestroyed");
        _owner.End();
    }

    private void Start()
    {
        if (_isStarted)
            return;
        _isStarted = true;
        Table.Call("OnStarted");
    }

    /// <summary>The table that the script returns. All instances in an interpreter share it.</summary>
    private static LuaTable ClassOf(LuaBehaviorScript script, LuaMod mod)
    {
        if (Classes.TryGetValue(script, out LuaTable? known) && known.IsAlive)
            return known;

        LuaModOwner loading = mod.Begin(isBehavior: true);
        known = new LuaScript(LuaScriptKind.Behavior, script.script?.Text ?? "", NameOf(script)) { Mod = mod }.Run(loading);
        loading.End();
        Classes.AddOrUpdate(script, known);
        return known;
    }

    private static string NameOf(LuaBehaviorScript script) => script.script?.Name is { Length: > 0 } file ? file : script.Name;

    /// <summary>Parses a number or a boolean. Any other value stays a string.</summary>
    private static object Parse(string value) =>
        long.TryParse(value, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out long whole) ? whole :
        double.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out double number) && double.IsFinite(number) ? number :
        bool.TryParse(value, out bool truth) ? truth : value;
}
