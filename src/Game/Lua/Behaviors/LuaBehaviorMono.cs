namespace Vantrel.Core;

/// <summary>Runs a behaviour script on a node of a model or map.</summary>
public sealed class LuaBehaviorMono : SceneComponent
{
    public LuaBehaviorScript? luaBehavior;
    public LuaProperty instanceLuaProperty = new();

    private LuaBehaviorInstance? _run;

    /// <summary>Sets the script, which starts in the component's first frame.</summary>
    public void Attach(LuaBehaviorScript script, LuaProperty property)
    {
        luaBehavior = script;
        instanceLuaProperty = property;
    }

    protected override void OnFirstFrame()
    {
        if (luaBehavior is not null)
            _run = LuaBehaviorInstance.Create(luaBehavior, instanceLuaProperty, Transform, Object.GetAbove<BaseInitSystem>()?.VehicleInfo?.GetLoadedBundleInfo());
    }

    protected override void OnFrame(float dt) => _run?.Update(dt);
    protected override void OnPhysicsStep(float step) => _run?.FixedUpdate(step);
    protected override void OnLateFrame(float dt) => _run?.LateUpdate(dt);
    protected override void OnRemoved() => _run?.End();
}
