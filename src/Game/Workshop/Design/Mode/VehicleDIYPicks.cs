namespace Vantrel.Core.GameMode;

/// <summary>What a player edits: whole parts, or the surface of one.</summary>
public enum EEditType { Object = 0, Plyform = 1 }

/// <summary>What a part carries within it, and can be picked by itself.</summary>
public enum EVehicleSubObject { Ammo = 0, Tire = 1, Module = 2, HitBox = 3 }

/// <param name="FullPath">Where it stands in the tree of parts.</param>
public sealed record VehicleDIYPickedRule(string FullPath, DIYUserDefined.Rule Rule);

/// <summary>A place where another part can hang.</summary>
/// <param name="Rule">The part that has the slot.</param>
public sealed record VehicleDIYPickedSlot(string FullPath, DIYUserDefined.Rule Rule, int SlotIndex);

/// <param name="Index">-1 for all of its kind.</param>
public sealed record VehicleDIYPickedSubObject(string RuleGuid, EVehicleSubObject Kind, int Index);
