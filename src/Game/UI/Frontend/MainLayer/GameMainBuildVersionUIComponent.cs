namespace Vantrel.Core;

/// <summary>Says in a corner which machine and build this is, for reports with a screenshot.</summary>
public sealed class GameMainBuildVersionUIComponent : GameMainUIComponent
{
    private const int BuildLetters = 8;

    public override void OnActivate()
    {
        string build = typeof(GameMainBuildVersionUIComponent).Module.ModuleVersionId.ToString("n")[..BuildLetters];
        view.buildVersion.Text = $"{DeviceIdentity.Digest} #{build}";
    }
}
