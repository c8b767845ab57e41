using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Tests.UI.Hud;

/// <summary>A battle without rules on a flat field, with its HUD.</summary>
internal sealed class HudField : IDisposable
{
    private readonly TestField _field = new();

    public HudField(BaseGameMode? mode = null)
    {
        // Until the game has loaded, the loading screen covers all others.
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        GameModeManager.Instance.StartGameMode(mode ?? new PlainMode());
    }

    public HeadlessGame Game => _field.Game;

    /// <summary>A block that serves as ground or as a house, in any scene.</summary>
    public static BoxCollider Block(int layer, Vector3 at, Vector3 size)
    {
        SceneObject block = Scene.Create("Block");
        block.Layer = layer;
        block.Transform.Position = at;
        return block.Add<BoxCollider>(box => box.Size = size);
    }

    public VehicleInitSystem Spawn(string vehicle, Vector3 at, TeamManager.Team team) => _field.Spawn(vehicle, at, team);

    /// <summary>Puts the player into a vehicle that looks north.</summary>
    /// <param name="isShownFirst">Whether the intro camera flies around the vehicle first.</param>
    public VehicleInitSystem SpawnPlayer(string vehicle = "t34_85", bool isShownFirst = false)
    {
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = isShownFirst.ToOption();
        VehicleInitSystem tank = _field.Spawn(vehicle, isPlayer: true);
        Game.RunUntil(() => tank.vehicleComponents.playerCamera is not null, atMostSeconds: 2);
        return tank;
    }

    /// <summary>Opens the HUD that every battle has.</summary>
    public void OpenDisplays()
    {
        bool isThere = false;
        GameModeManager.Instance.LoadBattleUI(() => isThere = true);
        Game.RunUntil(() => isThere && UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_MODE_MENU), atMostSeconds: 5);
    }

    public void Dispose() => _field.Dispose();
}
