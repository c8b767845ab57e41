namespace Vantrel.Core;

/// <summary>Chart of the fragments behind armour, for shells that produce any.</summary>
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
