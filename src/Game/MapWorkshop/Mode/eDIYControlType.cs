namespace Vantrel.Core;

/// <summary>What the gizmo of a workshop changes.</summary>
public enum eDIYControlType { None = 0, Position = 1, EulerAngles = 2, Scale = 3 }
