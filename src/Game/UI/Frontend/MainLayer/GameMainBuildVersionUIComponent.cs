namespace Vantrel.Core;

/// <summary>Says in a corner which machine and build this is, for reports with a screenshot.</summary>
public sealed class GameMainBuildVersionUIComponent : GameMainUIComponent
{
    public override void OnActivate() => view.buildVersion.Text = $"{DeviceIdentity.Digest} #{GameInfo.Build}";
}
