using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;

namespace Vantrel.Tests.Infantry;

/// <summary>Helpers for soldiers in tests and benches.</summary>
internal static class Troops
{
    public const string Queue = "8c3f6a42-19d7-4b0e-b6a1-53e0d27c94f8";

    extension(ArmyInitSystem soldier)
    {
        public ArmyComponentContainer Parts => soldier.Container!;
        public ArmyWeapon Weapon => soldier.Parts.driver.CurrentWeapon;
        public EArmyMoveState State => soldier.Parts.movementFSM.CurrentStateId;
        public ArmyPlayerBehavior? Player => (soldier.basePawn as BattleArmyPawn)?.Behavior as ArmyPlayerBehavior;
        public ArmyThirdPersonCamera View => soldier.Player!.View!;

        public bool IsUnharmed => soldier.basePawn!.hp.Get() == soldier.basePawn.defaultHP &&
            !soldier.Parts.referenceManager.armyModules.Any(static part => part.Component is { } state && state.CurrentHitPoint < state.MaxHitPoint);

        public InternalModule Part(EInternalModuleType type) => soldier.Parts.referenceManager.armyModules.First(part => part.moduleType == type);

        /// <summary>Turns the player's view as a mouse would. The camera moves around him, so the view needs a few frames to arrive.</summary>
        public void LookAt(Vector3 point)
        {
            Vector3 angles = Turn.Angles(Turn.Look(point - soldier.View.ViewPosition)) - Turn.Angles(soldier.View.ViewRotation);
            soldier.View.Tick(new Vector2(Turn.Delta(0, angles.Y), -Turn.Delta(0, angles.X)));
        }

        public void PutAt(Vector3 place)
        {
            soldier.Parts.Transform.Position = place;
            Physics.SyncTransforms();
        }
    }

    /// <summary>Hands these weapons to a soldier who is being made; without any he keeps his own.</summary>
    public static Action<BaseInitSystem> Armed(params string[] weapons) => unit =>
    {
        if (weapons.Length > 0)
            ((ArmyInitSystem)unit).weaponInfos = VehicleInfoManager.Instance.ResolveWeaponGuids(weapons);
    };

    /// <summary>Adds a bot to the running battle that respawns whenever its body is gone.</summary>
    public static OfflineBotBattlePlayer Enlist(int uid, TeamManager.Team team, Func<Vector3> place, bool isIdle = false, params string[] weapons)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Soldier {uid}", null);
        (bot.BotTeam, bot.IsIdle) = (team, isIdle);
        GameModeManager.Instance.AddBattlePlayer(bot);
        bot.OnSceneNodeDestroyed.AddListener(Start);
        Start();
        return bot;

        void Start() => bot.CreateVehicle(TestField.Info(Roster.Soldiers[uid % Roster.Soldiers.Length]), place(), Quaternion.Identity, Armed(weapons));
    }

    /// <summary>A random position near a point, just above the navigation mesh.</summary>
    public static Vector3 GroundNear(Vector3 place, float spread)
    {
        for (int tries = 0; tries < 100; tries++)
        {
            if (NavMeshGraph.Instance!.TryGround(place + new Vector3(Rand.Game.Range(-spread, spread), 0, Rand.Game.Range(-spread, spread)), out Vector3 ground))
                return ground + Vector3.UnitY * 0.5f;
        }

        throw new InvalidOperationException($"Nobody can stand near {place}.");
    }
}
