namespace Vantrel.Core;

/// <summary>Always ready: the weapons of soldiers count and reload by themselves.</summary>
public sealed class FPSReloadPlugin(IReloadContext ctx) : BaseReloadPlugin(ctx)
{
    public override bool IsReloaded() => true;
    public override float GetReloadProgress() => 1;
    public override float GetReloadLeftTime() => 0;
    public override void TickReload() { }
    public override void OnPostFire() { }
    public override void ResetReload() { }
    public override void ApplyReplayState(float progress, int state) { }
}
