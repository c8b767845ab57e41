/*
 * Turns mesh objects into armour plates and internal modules that shots can query. The two setup
 * methods give an object its layer, collider and component; the two naming methods then split its
 * name and write the values found there. A value that is missing or unreadable leaves the
 * component's current one in place, so defaults survive an incomplete name.
 */
using System.Globalization;

namespace Vantrel.Core;

/// <summary>Creates plates and modules from meshes, and reads their properties from names: "Front_80", "Crew_80_5_Gunner".</summary>
public static class VehicleHitBoxImportUtil
{
    public static HitBox SetupHitBox(SceneObject part) => Setup<HitBox>(part, SceneLayers.HitBoxLayer);

    public static InternalModule SetupInternalModule(SceneObject part) => Setup<InternalModule>(part, SceneLayers.InternalHitBoxLayer);

    public static void SetHitBoxViaName(string name, HitBox plate)
    {
        // At least two parts are required, so a name without an underscore leaves the plate
        // untouched. "Front_80.001" first becomes "Front_80", which gives the thickness "80".
        if (WithoutCopyNumber(name).Split('_') is not [_, var thickness, ..])
            return;

        // Accepts whole numbers only: "80.5" does not parse and keeps the old armour.
        if (int.TryParse(thickness, CultureInfo.InvariantCulture, out int armour))
            plate.Armor = armour;
        // The search is case-sensitive and covers the whole name; with both words present, "Inter"
        // wins.
        if (name.Contains("Inter"))
            plate.hitBoxType = HitBox.EHitBoxType.IntermittentArmor;
        else if (name.Contains("React"))
            plate.hitBoxType = HitBox.EHitBoxType.ReactiveArmor;
    }

    public static void SetInternalModuleViaName(string name, InternalModule module)
    {
        if (name.Contains('_'))
        {
            // The underscore survives the removal of the copy number, so words[1] exists.
            // "Crew_80_5_Gunner" gives 80 hit points, armour 5 and the gunner's role.
            string[] words = WithoutCopyNumber(name).Split('_', '.', '-');
            // Checked first because Enum.Parse throws on an unknown word; the module then keeps
            // its type.
            if (Enum.GetNames<EInternalModuleType>().Contains(words[0]))
                module.moduleType = Enum.Parse<EInternalModuleType>(words[0]);
            module.HitPoint = NumberOf(words[1]) ?? module.HitPoint;
            module.internalArmor = NumberOf(words.ElementAtOrDefault(2)) ?? module.internalArmor;
            // Roles are only added, so one module can hold several, and a role set earlier stays.
            module.isCommander |= name.Contains("Commander");
            module.isDriver |= name.Contains("Driver");
            module.isGunner |= name.Contains("Gunner");
            module.isRadioer |= name.Contains("Radioer");
            module.isReloader |= name.Contains("Reloader");
        }

        // Also reached by names without an underscore, since the type may have been set before.
        if (module.moduleType != EInternalModuleType.AmmoShell)
            return;

        module.AddNewBound();
        module.CrateAmmoCache();
    }

    /// <summary>Removes the number that modelling programs append to a repeated name, as in "Side_20.001".</summary>
    private static string WithoutCopyNumber(string name) =>
        name is [.. var original, '.', >= '0' and <= '9', >= '0' and <= '9', >= '0' and <= '9'] ? original : name;

    private static int? NumberOf(string? word) =>
        float.TryParse(word, CultureInfo.InvariantCulture, out float number) && float.IsFinite(number) ? (int)MathF.Ceiling(number) : null;

    /// <summary>Adds a collider and the component. No rigid body is needed: colliders on these layers are only used for queries.</summary>
    private static T Setup<T>(SceneObject part, int layer) where T : BaseArmorMono, new()
    {
        // Existing colliders and components are reused, so setting up the same object twice does
        // not double them.
        part.Layer = layer;
        (part.Get<MeshCollider>() ?? part.Add<MeshCollider>()).Mesh = part.Get<MeshRenderer>()?.Mesh;
        return part.Get<T>() ?? part.Add<T>();
    }
}
