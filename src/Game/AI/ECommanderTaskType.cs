namespace Vantrel.Core;

/// <summary>What a commander can tell a unit to do.</summary>
[LuaApi]
public enum ECommanderTaskType { None = 0, Defence = 1, Attack = 2, Follow = 3, NonAction = 4, Move = 5 }
