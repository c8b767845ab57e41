namespace Vantrel.Core.GameMode;

/// <summary>Edit mode: whole parts, or the mesh of one.</summary>
public enum EEditType { Object = 0, Plyform = 1 }

/// <summary>Objects within a part that can be picked separately.</summary>
public enum EVehicleSubObject { Ammo = 0, Tire = 1, Module = 2, HitBox = 3 }

/// <param name="FullPath">Path in the part hierarchy.</param>
public sealed record VehicleDIYPickedRule(string FullPath, DIYUserDefined.Rule Rule);

/// <summary>A slot to which another part can be attached.</summary>
/// <param name="Rule">The part that has the slot.</param>
public sealed record VehicleDIYPickedSlot(string FullPath, DIYUserDefined.Rule Rule, int SlotIndex);

/// <param name="Index">Index of the object in its part; -1 for all objects of its kind.</param>
public sealed record VehicleDIYPickedSubObject(string RuleGuid, EVehicleSubObject Kind, int Index);
