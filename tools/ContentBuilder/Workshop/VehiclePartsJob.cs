/*
 * Turns one vehicle file into part bundles and a .diyassemble list that describes them. Build
 * takes the finished model from the job it needs, gets the parts' bundles from PartModels and
 * their records from PartRecords, and draws an icon for each part. A vehicle with gear yields
 * hull, turret and gun; the others that qualify yield only a hull.
 */
using System.Text.Json.Nodes;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the parts of a vehicle from which players build their own vehicles.</summary>
public sealed class VehiclePartsJob(string file, string guns, VehicleJob model) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"parts/{_id}";
    public override int Version => 19;
    /// <summary>
    /// EnumerateFiles promises no order, so sorting keeps the list the same from run to run.
    /// </summary>
    public override IReadOnlyList<string> Inputs => [file, .. Directory.EnumerateFiles(guns, "*.json").Order(StringComparer.Ordinal)];
    public override IReadOnlyList<ContentJob> Needs => [model];
    public override float TypicalSeconds => 4;

    public override void Build(JobOutput output)
    {
        // Parts come only from tracked vehicles, and from the hulls of hovercraft, boats and walkers.
        VehicleFile vehicle = SourceFile.Read<VehicleFile>(file);
        // Stops without output if all four hold, or if the model job has no files; otherwise its
        // first file is taken as the model's bundle.
        if (vehicle is { Gear: null, Hover: null, IsBoat: false, Legs: null } || output.FilesOf(model) is not [var built, ..])
            return;

        Tank tank = TankBuilder.Build(vehicle);
        var models = new PartModels(tank, ReadTree(output.PathOf(built)), Path.GetFileName(built.Path));
        Vantrel.Core.VehicleTextData numbers = new VehicleRecords(vehicle, new GunFolder(guns).Read).Numbers();
        DIYHullData hull = PartRecords.Hull(vehicle, numbers, models.HullSlots);
        DIYTurretData turret = PartRecords.Turret(vehicle, numbers, models.GunSlots);
        DIYGunData gun = PartRecords.Gun(vehicle, numbers, models.GunSlots.Length);

        hull.icon = Picture("hull", [tank.Hull, .. tank.Limbs.Select(static limb => limb.Section)], tank.Gear?.Assembled());
        // Replaces the value from Describe, which looks only at Hover: a boat without gear would
        // otherwise count as ready and go on to turret and gun.
        hull.isModuleReady = vehicle.Gear is not null;
        if (!hull.isModuleReady)
        {
            Write(hull, models.PackHull(turret.itemGUID));
            WriteList(hull);
            return;
        }

        // If the vehicle has no turret, the picture of its turret part shows the gun section
        // instead.
        turret.icon = Picture("turret", [vehicle.Turret is null ? tank.Main.Gun : tank.Main.Turret]);
        gun.icon = Picture("gun", [tank.Main.Gun, tank.Main.Barrel]);

        Write(hull, models.PackHull(turret.itemGUID));
        Write(turret, models.PackTurret(gun.itemGUID));
        Write(gun, models.PackGun());
        WriteList(hull, turret, gun);

        // Given a gear mesh, the sections are added to that mesh itself, so the icon shows both.
        PngTexture Picture(string name, Section[] sections, ChartMesh? gear = null)
        {
            ChartMesh seen = gear ?? new ChartMesh();
            foreach (Section section in sections)
                section.AddTo(seen);
            return PartPicture.Draw(name, seen, vehicle.Paint);
        }

        // The records are packed here, so icons and flags must be set before the call.
        void WriteList(params DIYBaseData[] parts) => output.Write($"BuiltInRes/vehicles/{_id}.diyassemble",
            RecordBundle.Pack(new DIYDataBuildAssemble { Name = $"{_id}-parts", buildGuid = PartRecords.GuidOf(_id), buildMap = [.. parts] }));

        void Write(DIYBaseData part, byte[] bundle) => output.Write($"BuiltInRes/vehicles/{part.ABLoadUri}", bundle);
    }

    private static JsonObject ReadTree(string path)
    {
        using BundleFile bundle = BundleFile.Open(path);
        return (JsonObject)JsonNode.Parse(bundle.Read(TankModel.TreeFile))!;
    }
}
