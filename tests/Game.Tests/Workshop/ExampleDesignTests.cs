/*
 * Takes the design files from the game's examples folder through the whole way of a player's
 * vehicle: read, validated, written for the lobby, registered, spawned, driven and fired. The
 * runtime must be loaded first, because the later checks ask its managers for vehicles. The
 * vehicles share one test field, so each error that any of them logs fails the test at the end.
 */
using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Server;
using WorkshopNetwork.Lobby;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>The example vehicles that come with the game.</summary>
public sealed class ExampleDesignTests
{
    [Fact]
    public void Every_example_drives_and_fires()
    {
        using var field = new TestField();
        field.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        DIYUserDefined[] designs = [.. Directory.EnumerateFiles(Path.Combine(GamePaths.GameData, "examples")).Order(StringComparer.Ordinal).Select(static path => DesignFile.Read(File.ReadAllBytes(path))!)];
        Assert.Equal(["Anvil", "Mongrel", "Smuggler", "Twins", "Wasp"], designs.Select(static design => design.definedName));
        Assert.All(designs, static design => Assert.Null(DesignValidator.FindFault(design)));
        // The summary itself is dropped: what counts is that the bytes sent to a lobby can be read
        // back without an exception.
        Assert.All(designs, static design => DesignSummary.Read(Wire.Write(design.ToLobby("")), DesignForm.Record, EUgcType.EUgcTypeVehicle));

        // Examples without a mesh of their own stand in the garage.
        Assert.Equal(["Mongrel", "Twins", "Wasp"], designs.Select(static design => VehicleInfoManager.Instance.GetVehicleInfoByName(design.definedName, checkKey: true)).OfType<DIYVehicleInfo>()
            .Where(static info => info.picture.Length > 0).Select(static info => info.GetDefinedName()));

        VehicleInitSystem[] vehicles = [.. designs.Select((design, i) =>
        {
            VehicleInfoManager.Instance.AddPersistentDIYVehicle(VehicleInfoManager.CreateDIYVehicleInfoFromDefine(design));
            return field.Spawn(design.GetLoadGuid(), new Vector3(i * 20, 0, 0));
        })];
        field.Game.Run(2);
        // Up.Y is the cosine of the tilt, so 0.98 allows about 11 degrees after two seconds of
        // settling.
        Assert.All(vehicles, static vehicle => Assert.InRange(vehicle.GetRigidbody()!.Transform.Up.Y, 0.98f, 1));

        // A vehicle leaves this set when its own gun reports a shot, so whatever remains at the
        // end has never fired.
        HashSet<VehicleInitSystem> silent = [.. vehicles];
        foreach (VehicleInitSystem vehicle in vehicles)
        {
            vehicle.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            vehicle.vehicleComponents.mainTankFire!.OnFired.AddListener((_, _) => silent.Remove(vehicle));
        }

        for (int second = 0; second < 30; second++)
        {
            // Only silent vehicles are asked again, once a second. The loop walks over a copy,
            // since a shot may change the set meanwhile.
            foreach (VehicleInitSystem vehicle in silent.ToArray())
                vehicle.vehicleComponents.mainTankFire!.DispatchFire(createBullet: true);
            field.Game.Run(1);
        }

        Assert.Empty(silent.Select(static vehicle => vehicle.VehicleName));
        // 3.6 turns metres per second into kilometres per hour, so this range is about 7 to 25
        // metres per second.
        Assert.All(vehicles, static vehicle => Assert.InRange(vehicle.GetRigidbody()!.Velocity.Length() * 3.6f, 25, 90));
        Assert.Empty(field.Game.Errors);
    }
}
