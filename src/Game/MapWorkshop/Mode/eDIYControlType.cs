namespace Vantrel.Core;

/// <summary>The property of an object that a workshop's gizmo changes.</summary>
public enum eDIYControlType { None = 0, Position = 1, EulerAngles = 2, Scale = 3 }
