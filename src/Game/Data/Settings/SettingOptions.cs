namespace Vantrel.Core;

// Options that several settings share. Profiles store the numbers.

[LuaApi]
public enum EToggleOption { closed = 0, opened = 1 }

/// <summary>A toggle among the options of the renderer.</summary>
public enum EToggleDefaultOption { closed = 0, opened = 1 }

public enum ELevelOption { low = 0, middle = 1, high = 2 }

public enum ELevelLessOption { middle = 1, high = 2 }

public enum ELevelMoreOption { low = 0, middle = 1, high = 2, ultra = 3 }

public enum ELevelMoreMoreOption { low = 0, middle = 1, high = 2, ultra = 3, fantastic = 4 }

public static class SettingOptionExtensions
{
    public static bool ToBool(this EToggleOption option) => option == EToggleOption.opened;

    public static EToggleOption ToOption(this bool isOn) => isOn ? EToggleOption.opened : EToggleOption.closed;
}
