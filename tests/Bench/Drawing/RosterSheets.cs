/*
 * Puts vehicles on a coast or in the garage and writes their pictures side by side as one sheet.
 * The two picture methods are lazy iterators that Run spreads into a list, so each vehicle is
 * loaded, run and captured before the next one is requested. On the coast, Launch creates a bot
 * and Shoot films it; in the garage, the game's own garage swaps the vehicles. Both read _battle,
 * so Run has to set it before it enumerates them.
 */
using System.Numerics;
using Vantrel.Bench.World;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.Drawing;

/// <summary>Takes pictures of boats, walkers and other unusual vehicles, for people to look at.</summary>
internal sealed class RosterSheets : Benchmark
{
    private const float LoadTimeout = 60;

    /// <summary>
    /// The same object as the local in Run, which disposes it; usable only while Run is active.
    /// </summary>
    private DrawnBattle _battle = null!;

    public override string Name => "roster";
    public override string Summary => "a sheet of boats, walkers and wheels: --sheet coast|garage, --picture FILE, --width N";

    public override void Run(Options options)
    {
        // The height follows from the width at 16 to 9 in whole pixels: 640 gives 360.
        int width = (int)options.Number("--width", 640);
        string sheet = options.Text("--sheet") ?? "coast";
        using DrawnBattle battle = _battle = new DrawnBattle(new Int2(width, width * 9 / 16), sheet == "coast" ? "coast" : "proving-ground");
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        File.WriteAllBytes(options.Text("--picture") ?? $"{sheet}.png", SkySheets.SideBySide([.. sheet == "coast" ? OnTheCoast() : InTheGarage()]).ToPng());
    }

    private static VehicleInfo Info(string guid) => VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true)!;

    private IEnumerable<PixelBlock> OnTheCoast()
    {
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        float sea = OceanManager.Instance.GetSeaLevel();
        yield return Shoot(Launch("s100", new Vector3(520, sea, -300), throttle: 1), seconds: 14, from: new Vector3(-24, 7, 20));
        yield return Shoot(Launch("elco80", new Vector3(600, sea, -500), throttle: 1), seconds: 14, from: new Vector3(20, 11, -24));

        VehicleInitSystem holed = Launch("pr1124", new Vector3(480, sea, 60), throttle: 0);
        // Damages at most five bulkheads; a hull with fewer has them all damaged.
        foreach (InternalModule cell in holed.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.Bulkhead).Take(5))
            cell.Component!.DoDamage(null, 1000);
        yield return Shoot(holed, seconds: 1.2f, from: new Vector3(-18, 5, 10));
        yield return Shoot(Launch("pt76", new Vector3(200, sea - 1, -330), throttle: 1), seconds: 8, from: new Vector3(-7, 4, 6));
        yield return Shoot(Launch("bastion", DrawnBattle.OnGround(-420, 790), throttle: 1), seconds: 3.3f, from: new Vector3(11, 3, 8));

        VehicleInitSystem flyer = Launch("kestrel", DrawnBattle.OnGround(-460, 830), throttle: 0);
        // The walker stands for eight undrawn seconds before space is pressed, and the two seconds
        // after the press are all drawn.
        _battle.Unseen(static game => game.Run(8));
        ((MechController)flyer.vehicleComponents.vehicleController!).OnSpacePressChanged(isPressed: true);
        yield return Shoot(flyer, seconds: 2, from: new Vector3(11, 4, -6));
    }

    private IEnumerable<PixelBlock> InTheGarage()
    {
        GameModeManager.Instance.ExitGameMode();
        Task entered = GarageManager.Instance.AsyncEnterGarage();
        // The task is polled while the game runs, because entering the garage needs the game's
        // frames to go on.
        _battle.Game.RunUntil(() => entered.IsCompleted, LoadTimeout);
        List<Camera> cameras = Scene.Collect<Camera>();
        foreach (string guid in (string[])["s100", "elco80", "pr1124", "bastion", "kestrel", "osa"])
        {
            // The cameras stay off through loading and the three seconds after it, so that these
            // frames need not be drawn.
            cameras.ForEach(static camera => camera.Enabled = false);
            // Lets the vehicle that is already there finish loading before it is replaced; in the
            // first round that is the garage's own choice.
            _battle.Game.RunUntil(static () => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, LoadTimeout);
            GarageManager.Instance.LoadVehicle(Info(guid));
            _battle.Game.RunUntil(static () => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, LoadTimeout);
            _battle.Game.Run(3);
            cameras.ForEach(static camera => camera.Enabled = true);
            yield return _battle.Capture();
        }
    }

    private VehicleInitSystem Launch(string guid, Vector3 place, float throttle)
    {
        VehicleInitSystem vehicle = CreateVehicleUtility.CreateTankBot(Info(guid), place, Quaternion.Identity, TeamManager.Team.blue, isIdle: true);
        // The controller and its input are taken as present further down, so the vehicle first
        // gets time to load and one more second to run.
        _battle.Unseen(game => game.RunUntil(() => vehicle.IsLoaded, LoadTimeout));
        _battle.Unseen(static game => game.Run(1));
        vehicle.vehicleComponents.vehicleController!.vehicleInput!.accelG = throttle;
        return vehicle;
    }

    /// <summary>
    /// Draws at most the last two seconds, since waves around a hull form only while the sea is drawn. The camera follows the vehicle.
    /// </summary>
    private PixelBlock Shoot(VehicleInitSystem vehicle, float seconds, Vector3 from)
    {
        const float step = 0.1f, drawn = 2;
        // With 14 seconds, about the first 12 run undrawn and the last 2 are drawn; with 1.2
        // seconds every step is drawn.
        for (float left = seconds; left > 0; left -= step)
        {
            // The offset is in world axes, so the camera moves along with the vehicle but does not
            // turn with it.
            _battle.Look(vehicle.GetPosition() + from, vehicle.GetPosition() + Vector3.UnitY * 2.5f);
            if (left < drawn)
                _battle.Game.Host.StepFrame(step);
            else
                _battle.Unseen(static game => game.Run(step));
        }

        return _battle.Capture();
    }
}
