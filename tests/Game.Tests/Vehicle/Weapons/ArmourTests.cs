/*
 * Spawns complete vehicles and checks that their colliders lead back to the right armour or
 * module, and that their plates have names for players. Both tests share one pattern: open a
 * field, switch a setting if needed, and place the vehicles of a roster 20 units apart along X so
 * that they do not overlap. The first goes from collider to piece to owner and list; the second
 * goes from plate to name.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

public sealed class ArmourTests
{
    [Fact]
    public void Every_plate_and_module_of_every_vehicle_is_found_by_its_collider()
    {
        using var field = new TestField();
        float x = 0;
        foreach (VehicleInfo info in Roster.All)
        {
            VehicleInitSystem tank = field.Spawn(info.GetLoadGUID(), new Vector3(x += 20, 0, 0));
            Collider[] shapes = [.. tank.Object.Collect<Collider>(inactive: true).Where(c => c.Object.Layer is SceneLayers.HitBoxLayer or SceneLayers.InternalHitBoxLayer)];
            Assert.True(shapes.Length > 30, $"{tank.VehicleName} has {shapes.Length} plates and modules");
            foreach (Collider shape in shapes)
            {
                BaseArmorMono? piece = BaseArmorMono.GetFromCollider(shape.Id);
                Assert.True(piece is not null, $"{tank.VehicleName}: {shape.Name} belongs to nothing");
                Assert.Same(tank, piece.GetOwner());
                // GetIndex is a position in the list of the piece's own kind, so reordering
                // HitBoxes or InternalModules without renewing the indices breaks this lookup.
                Assert.Same(piece, piece is HitBox ? tank.vehicleComponents.HitBoxes[(int)piece.GetIndex()] : tank.referenceManager!.InternalModules[(int)piece.GetIndex()]);
            }
        }
    }

    [Fact]
    public void Every_plate_of_every_vehicle_has_a_name_for_players()
    {
        // Switch away from English: there the text for the plate "Mast" is the same word, and would seem to be missing.
        using var field = new TestField();
        LocalizationManager.ChangeLanguage(ELangOption.jp);
        // Collects the names first, so that one run reports them all, sorted and without
        // duplicates.
        var unnamed = new SortedSet<string>();
        float x = 0;
        foreach (VehicleInfo info in Roster.All.Concat(Roster.Aircraft.Select(TestField.Info)))
        {
            BaseInitSystem unit = CreateVehicleUtility.CreatePlayer(info, new Vector3(x += 20, 1, 0), Quaternion.Identity)!;
            field.Game.RunUntil(() => unit.IsLoaded, atMostSeconds: 10);
            Assert.NotEmpty(unit.GetHitBoxes());
            foreach (HitBox plate in unit.GetHitBoxes())
            {
                // Just the part before the first underscore is looked up: "Side_20" becomes
                // "Side". Getting the same word back counts as having no name.
                string node = plate.GetDisplayName().Split('_')[0];
                if (PieceNames.OfPlate(node) == node)
                    unnamed.Add(node);
            }
        }

        Assert.Empty(unnamed);
    }
}
