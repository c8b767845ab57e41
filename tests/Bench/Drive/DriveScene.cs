using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Drive;

/// <summary>The whole game, but it starts directly with a tank to drive and targets to shoot at.</summary>
public sealed class DriveScene : BenchScene
{
    public override string Name => "drive";
    public override string Summary => "a tank on River Valley: drive, look, aim and fire";

    public override void Build()
    {
        GameStart.Boot();
        Begin().Forget("drive");
    }

    private static async Task Begin()
    {
        await Frame.Until(static () => GameRoot.IsValid && UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL));
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
        await Frame.Until(static () => AbstractStartUp.IsRuntimeLoaded);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOGIN_PANEL);
        GameModeManager.Instance.StartGameMode(new TestDrive());
    }
}
