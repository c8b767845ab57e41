namespace Vantrel.Core;

/// <summary>The fragments that the killer's shell throws behind armour, if it is one that does.</summary>
public sealed class DeathReplayShatterXmlComponent : DeathReplayXmlComponent
{
    public void SetKillInfo(IBaseFireSystem? fireOwner, long bulletUid)
    {
        if (DamageReplayVFXController.ResolveBulletData(fireOwner, bulletUid) is not { } shell || shell is FPS.RifleBulletData || !ShatterChartElement.CanShow(shell))
            return;

        view.ShatterPreview.IsVisible = true;
        view.ShatterPreviewCanvas.SetData(shell);
    }
}
