using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// Content of a part in the tree: shells, tyres, modules, plates.
public sealed partial class VehicleDIYHierarchySource
{
    /// <summary>The object of a module or plate in the scene.</summary>
    private SceneObject? GetTarget(VehicleDIYPickedSubObject picked) => VehicleDIYSubObjects.GetTarget(gameMode, picked);

    private sealed class SubObjectInfo
    {
        public const int Absent = -1;

        private DIYUserCustomizeBaseProperty? _properties;
        private List<BaseBulletProperty>? _ammo;
        private DIYBaseReference? _reference;

        public int Generation { get; private set; } = -1;

        /// <summary>Number of items by kind. Lists of shells and tyres are shown even if they are empty.</summary>
        public int[] Counts { get; } = new int[SubObjectKinds.Length];

        public bool HasAny => Counts.Any(static count => count != Absent);

        public void Read(int generation, DIYUserDefined.Rule rule, DIYBaseReference? reference)
        {
            (Generation, _reference) = (generation, reference);
            VehicleDIYSubObjects.TryGetProperties(rule, out _properties);
            _ammo = VehicleDIYSubObjects.GetAmmo(_properties);
            Counts[(int)EVehicleSubObject.Ammo] = _ammo?.Count ?? Absent;
            Counts[(int)EVehicleSubObject.Tire] = VehicleDIYSubObjects.GetTires(_properties)?.Count ?? Absent;
            Counts[(int)EVehicleSubObject.Module] = FixedCount(reference?.InternalModules);
            Counts[(int)EVehicleSubObject.HitBox] = FixedCount(reference?.HitBoxs);
        }

        public string GetName(EVehicleSubObject kind, int index) => kind switch
        {
            EVehicleSubObject.Ammo => VehicleDIYSubObjects.GetAmmoName(_ammo![index], index),
            EVehicleSubObject.Tire => VehicleDIYSubObjects.GetTireName(index),
            EVehicleSubObject.Module => $"{index + 1} {_reference!.InternalModules[index].GetDisplayName()}",
            _ => $"{index + 1} {PieceNames.Of(_reference!.HitBoxs[index])}"
        };

        /// <summary>Whether the item is greyed out: a plate whose stored armour override is off, or a module that the player has removed.</summary>
        public bool IsOff(EVehicleSubObject kind, int index) => kind switch
        {
            EVehicleSubObject.HitBox => _properties?.hitBoxProperties.ElementAtOrDefault(index)?.armor is { isEnabled: false },
            EVehicleSubObject.Module => _properties?.internalModuleProperties.ElementAtOrDefault(index)?.hidden is { isEnabled: true },
            _ => false
        };

        private static int FixedCount(Array? items) => items is { Length: > 0 } ? items.Length : Absent;
    }
}
