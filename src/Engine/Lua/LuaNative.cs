/*
 * Binds the native Lua 5.4 interpreter for LuaHost, which imports these names with a static using.
 * The functions work on the stack of the state passed as first argument: they take operands from
 * its top or by index, and push their results there, so each caller has to keep the stack
 * balanced. A host first creates a state with lua_newstate, then runs OpenLibraries on it, and
 * ends with lua_close. The constants repeat values of Lua's C headers and must agree with the
 * library that is loaded.
 */
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// P/Invoke declarations of the interpreter. None of them suppresses the GC transition, short as many are: the interpreter calls
/// back whenever it allocates or collects garbage, and without the transition that would crash the game.
/// </summary>
internal static unsafe class LuaNative
{
    /// <summary>
    /// A pseudo-index, not a stack slot: one million is Lua's stack limit, and the registry lies
    /// 1000 below it, so no real index can collide.
    /// </summary>
    public const int Registry = -1_000_000 - 1000;
    /// <summary>
    /// Key in the registry's array under which Lua keeps the table of globals.
    /// </summary>
    public const int RegistryGlobals = 2;
    /// <summary>
    /// Mask for lua_sethook that makes the hook run after a number of instructions.
    /// </summary>
    public const int CountHook = 1 << 3;

    public const int Ok = 0;
    /// <summary>
    /// Status of lua_pcallk when an allocation failed; Lua does not call the message handler for
    /// it.
    /// </summary>
    public const int OutOfMemory = 4;

    /// <summary>
    /// The numbering follows Lua's type codes from -1 to 8, because lua_type and the raw getters
    /// return them straight as this enum. Reordering members would misread every value.
    /// </summary>
    public enum Kind { Missing = -1, Nil, Boolean, LightUserData, Number, Text, Table, Function, UserData, Thread }

    private const string Library = "lua54";

    /// <summary>
    /// Upvalues of the running C function lie just below the registry and count from 1: Upvalue(1)
    /// is -1001001.
    /// </summary>
    public static int Upvalue(int number) => Registry - number;

    /// <summary>
    /// Lua passes the budget pointer back as first argument of each allocation, followed by the
    /// block, its old size and its new size.
    /// </summary>
    [DllImport(Library)] public static extern nint lua_newstate(delegate* unmanaged[Cdecl]<void*, void*, nuint, nuint, void*> allocate, void* budget);
    [DllImport(Library)] public static extern void lua_close(nint l);
    [DllImport(Library)] public static extern int luaL_loadbufferx(nint l, byte* text, nuint length, byte* name, byte* mode);
    [DllImport(Library)] public static extern void luaL_requiref(nint l, byte* name, nint opener, int isGlobal);
    /// <summary>
    /// Pops the value and returns its key in the table. The key stays taken until luaL_unref gives
    /// it back for reuse.
    /// </summary>
    [DllImport(Library)] public static extern int luaL_ref(nint l, int table);
    [DllImport(Library)] public static extern void luaL_unref(nint l, int table, int reference);
    /// <summary>
    /// Pops the function and its arguments. On success it leaves the results, otherwise one error
    /// value. A handler of 0 means none.
    /// </summary>
    [DllImport(Library)] public static extern int lua_pcallk(nint l, int arguments, int results, int handler, nint context, nint continuation);
    [DllImport(Library)] public static extern int lua_gc(nint l, int what, int a, int b, int c);
    [DllImport(Library)] public static extern int lua_checkstack(nint l, int count);
    [DllImport(Library)] public static extern void lua_createtable(nint l, int items, int fields);
    [DllImport(Library)] public static extern void* lua_newuserdatauv(nint l, nuint size, int values);
    [DllImport(Library)] public static extern byte* lua_pushlstring(nint l, byte* text, nuint length);
    [DllImport(Library)] public static extern void lua_pushcclosure(nint l, delegate* unmanaged[Cdecl]<nint, int> function, int upvalues);
    [DllImport(Library)] public static extern void lua_rawset(nint l, int index);
    [DllImport(Library)] public static extern void lua_rawseti(nint l, int index, long key);
    /// <summary>
    /// Pops a key and pushes the next key with its value, or returns 0 and pushes nothing at the
    /// end.
    /// </summary>
    [DllImport(Library)] public static extern int lua_next(nint l, int index);
    /// <summary>
    /// Pops the value it assigns. For a loaded chunk, upvalue 1 is its table of globals.
    /// </summary>
    [DllImport(Library)] public static extern byte* lua_setupvalue(nint l, int function, int number);

    [DllImport(Library)] public static extern int lua_setmetatable(nint l, int index);

    /// <summary>Converts a number to a string, in its place on the stack.</summary>
    [DllImport(Library, EntryPoint = "lua_tolstring")] public static extern byte* ConvertToText(nint l, int index, nuint* length);

    [DllImport(Library)] public static extern int lua_gettop(nint l);
    /// <summary>
    /// A negative index counts from the top, so -2 pops one value.
    /// </summary>
    [DllImport(Library)] public static extern void lua_settop(nint l, int top);
    [DllImport(Library)] public static extern void lua_rotate(nint l, int index, int count);
    [DllImport(Library)] public static extern void lua_pushvalue(nint l, int index);
    [DllImport(Library)] public static extern void lua_pushnil(nint l);
    [DllImport(Library)] public static extern void lua_pushnumber(nint l, double value);
    [DllImport(Library)] public static extern void lua_pushinteger(nint l, long value);
    [DllImport(Library)] public static extern void lua_pushboolean(nint l, int value);
    [DllImport(Library)] public static extern void lua_pushlightuserdata(nint l, void* value);
    [DllImport(Library)] public static extern Kind lua_type(nint l, int index);
    [DllImport(Library)] public static extern int lua_toboolean(nint l, int index);
    [DllImport(Library)] public static extern int lua_isinteger(nint l, int index);
    [DllImport(Library)] public static extern double lua_tonumberx(nint l, int index, int* isNumber);
    [DllImport(Library)] public static extern long lua_tointegerx(nint l, int index, int* isInteger);
    [DllImport(Library)] public static extern void* lua_touserdata(nint l, int index);
    [DllImport(Library)] public static extern nint lua_topointer(nint l, int index);
    [DllImport(Library)] public static extern nint lua_tothread(nint l, int index);
    [DllImport(Library)] public static extern int lua_getmetatable(nint l, int index);
    [DllImport(Library)] public static extern Kind lua_rawget(nint l, int index);
    [DllImport(Library)] public static extern Kind lua_rawgeti(nint l, int index, long key);
    [DllImport(Library)] public static extern ulong lua_rawlen(nint l, int index);
    [DllImport(Library)] public static extern nint lua_gethook(nint l);
    [DllImport(Library)] public static extern int lua_gethookcount(nint l);
    [DllImport(Library)] public static extern void lua_sethook(nint l, nint hook, int mask, int count);

    /// <summary>Only for values that are strings already: numbers would be converted in place.</summary>
    [DllImport(Library)] public static extern byte* lua_tolstring(nint l, int index, nuint* length);

    /// <summary>Loads the libraries that sandbox.lua builds on. Those for open files and native modules are never loaded.</summary>
    public static void OpenLibraries(nint l)
    {
        // The openers are looked up by name as exports, since luaL_requiref needs their addresses.
        // The handle stays open, as the interpreter keeps pointers into the library.
        nint library = NativeLibrary.Load(Library, typeof(LuaNative).Assembly, null);
        Open("_G\0"u8, "luaopen_base");
        Open("string\0"u8, "luaopen_string");
        Open("table\0"u8, "luaopen_table");
        Open("math\0"u8, "luaopen_math");
        Open("utf8\0"u8, "luaopen_utf8");
        Open("coroutine\0"u8, "luaopen_coroutine");
        // This and the next library are opened whole; nothing is taken out of them here.
        Open("os\0"u8, "luaopen_os");
        Open("debug\0"u8, "luaopen_debug");

        void Open(ReadOnlySpan<byte> name, string opener)
        {
            fixed (byte* text = name)
                luaL_requiref(l, text, NativeLibrary.GetExport(library, opener), 1);
            // luaL_requiref leaves the module on the stack besides setting the global, so it is
            // popped to keep the stack level.
            lua_settop(l, -2);
        }
    }
}
