namespace Vantrel.Core;

/// <summary>Shows the build number and a digest of the device ID in a corner, so that they appear in screenshots of bug reports.</summary>
public sealed class GameMainBuildVersionUIComponent : GameMainUIComponent
{
    public override void OnActivate() => view.buildVersion.Text = $"{DeviceIdentity.Digest} #{GameInfo.Build}";
}
