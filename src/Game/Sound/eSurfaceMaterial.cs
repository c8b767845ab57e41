namespace Vantrel.Core;

/// <summary>Ground materials for the sounds of driving.</summary>
public enum eSurfaceMaterial { Drop = -2, Water = -1, Default = 0, Dirt = 1, Sand = 2, Snow = 3, Concrete = 4, Mud = 5, Ice = 6 }
