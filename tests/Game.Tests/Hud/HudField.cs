using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Tests.Hud;

/// <summary>A battle without rules on a flat field, with its displays.</summary>
internal sealed class HudField : IDisposable
{
    private readonly TestField _field = new();

    public HudField(BaseGameMode? mode = null)
    {
        // Until then the loading screen lies above all others.
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        GameModeManager.Instance.StartGameMode(mode ?? new PlainMode());
    }

    public HeadlessGame Game => _field.Game;

    /// <summary>Opens the displays that every battle has.</summary>
    public void OpenDisplays()
    {
        bool isThere = false;
        GameModeManager.Instance.LoadBattleUI(() => isThere = true);
        Game.RunUntil(() => isThere && UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_MODE_MENU), atMostSeconds: 5);
    }

    public void Dispose() => _field.Dispose();
}
