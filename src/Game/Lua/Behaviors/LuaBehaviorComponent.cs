namespace Vantrel.Core;

/// <summary>Runs a behaviour script on a unit.</summary>
public sealed class LuaBehaviorComponent : GameComponent, IUpdatable, IFixedUpdatable, ILateUpdatable
{
    private LuaBehaviorInstance? _run;

    /// <summary>The script's table; null if there is none.</summary>
    public LuaTable? Instance => _run?.Table;

    /// <summary>Starts a script. The component must belong to an entity already.</summary>
    /// <param name="onLoaded">Called at once with the table, unless there is none.</param>
    public void InitDynamic(LuaBehaviorScript script, LuaProperty property, Action<LuaTable>? onLoaded = null)
    {
        BaseInitSystem? unit = transform?.Object.GetAbove<BaseInitSystem>();
        _run = LuaBehaviorInstance.Create(script, property, transform, unit?.VehicleInfo?.GetLoadedBundleInfo());
        if (_run is not null)
            onLoaded?.Invoke(_run.Table);
    }

    /// <summary>Sets a field of the script's table.</summary>
    public void SetProperty<T>(string name, T value) => Instance?.Set(name, value);

    public void Update(float dt) => _run?.Update(dt);
    public void FixedUpdate(float step) => _run?.FixedUpdate(step);
    public void LateUpdate(float dt) => _run?.LateUpdate(dt);

    public override void OnDeactivate()
    {
        _run?.End();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        // End the script in any case: a unit that was never activated is not deactivated either.
        _run?.End();
        _run = null;
        base.OnRecycled();
    }
}
