/*
 * Converts vectors, rotations and colours to and from Lua tables. The four Read methods set aside
 * room for their numbers and let ReadFields fill it, either from consecutive arguments or from one
 * table; PushFields builds the table for the other direction. Both take the field names from the
 * registry through VectorKey, so reading and writing agree on them.
 */
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

// Conversion of vectors, rotations and colours, which are tables with named numbers in scripts.
partial class LuaValues
{
    private static Vector2 ReadVector2(LuaHost host, ref int at)
    {
        Span<float> values = stackalloc float[2];
        ReadFields(host, ref at, values, 2, "Vector2");
        return new Vector2(values[0], values[1]);
    }

    private static Vector3 ReadVector3(LuaHost host, ref int at)
    {
        Span<float> values = stackalloc float[3];
        ReadFields(host, ref at, values, 3, "Vector3");
        return new Vector3(values[0], values[1], values[2]);
    }

    private static Quaternion ReadQuaternion(LuaHost host, ref int at)
    {
        Span<float> values = stackalloc float[4];
        ReadFields(host, ref at, values, 4, "Quaternion");
        return new Quaternion(values[0], values[1], values[2], values[3]);
    }

    private static Color ReadColor(LuaHost host, ref int at)
    {
        // Alpha starts at 1 and only three numbers are needed, so it stays 1 if the script leaves
        // it out.
        Span<float> values = [0, 0, 0, 1];
        ReadFields(host, ref at, values, 3, "Color", isColor: true);
        return new Color(values[0], values[1], values[2], values[3]);
    }

    /// <summary>Reads some numbers in a row, or a table with named or indexed numbers.</summary>
    private static void ReadFields(LuaHost host, ref int at, Span<float> values, int needed, string what, bool isColor = false)
    {
        Kind kind = lua_type(host.L, at);
        if (kind == Kind.Number)
        {
            for (int i = 0; i < values.Length; i++)
            {
                // An optional number is taken only if the next argument is one. For a colour, 1,
                // 0, 0 moves the index by three and 1, 0, 0, 0.5 by four.
                if (i < needed || lua_type(host.L, at) == Kind.Number)
                    values[i] = ReadSingle(host, ref at);
            }
            return;
        }
        if (kind != Kind.Table)
            throw Expected(host, at, what);

        for (int i = 0; i < values.Length; i++)
        {
            lua_rawgeti(host.L, Registry, host.VectorKey(i, isColor));
            // The named field wins, and the index is tried only if that is no number. So {4, 5, 6}
            // becomes a Vector3 through indices 1 to 3.
            if (lua_rawget(host.L, at) != Kind.Number)
            {
                lua_settop(host.L, -2);
                if (lua_rawgeti(host.L, at, i + 1) != Kind.Number && i < needed)
                    throw new LuaException($"argument {at} is no {what}");
            }
            int top = lua_gettop(host.L);
            if (lua_type(host.L, top) == Kind.Number)
                values[i] = ReadSingle(host, ref top);
            lua_settop(host.L, -2);
        }
        at++;
    }

    private static void PushFields(LuaHost host, int metatable, ReadOnlySpan<float> values, bool isColor = false)
    {
        nint l = host.L;
        lua_createtable(l, 0, values.Length);
        for (int i = 0; i < values.Length; i++)
        {
            lua_rawgeti(l, Registry, host.VectorKey(i, isColor));
            lua_pushnumber(l, values[i]);
            lua_rawset(l, -3);
        }
        // The metatable comes last, from its registry reference; the fields have been set raw.
        lua_rawgeti(l, Registry, metatable);
        lua_setmetatable(l, -2);
    }
}
