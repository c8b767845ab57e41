using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

// Objects of the game as userdata for scripts. Most have one identity there, so that a script can compare them and use them as keys.
unsafe partial class LuaHost
{
    /// <summary>In bytes: limit for the copied records that a mod keeps, in addition to the interpreter's memory.</summary>
    private const long MaxCopiedBytes = 128 << 20;

    private readonly List<object?> _objects = [];
    private readonly Stack<int> _freeSlots = new();
    private readonly Dictionary<object, int> _slotOf = new(ReferenceEqualityComparer.Instance);

    /// <summary>Copies by slot, and their total size for each mod.</summary>
    private readonly Dictionary<int, (string Mod, long Bytes)> _copies = [];
    private readonly Dictionary<string, long> _copied = [];

    private readonly List<LuaClass> _classes = [];
    private readonly Dictionary<Type, LuaClass> _classOf = [];

    private readonly Dictionary<string, int> _keys = [];
    private readonly Dictionary<(nint Function, LuaOwner? Owner), WeakReference<LuaFunction>> _functionOf = [];
    private readonly int[] _vectorKeys = new int[8];

    /// <summary>Registry reference of the table from slots to userdata, which keeps only those that a script still uses.</summary>
    private int _held;

    internal int Vector2Meta { get; private set; }
    internal int Vector3Meta { get; private set; }
    internal int QuaternionMeta { get; private set; }
    internal int ColorMeta { get; private set; }

    /// <summary>Number of game objects that scripts hold.</summary>
    public int HeldObjects => _slotOf.Count;

    /// <summary>
    /// Must be called when an object ends that may be reused, as pooled ones are. Scripts that still hold it find it gone,
    /// and never reach the new one.
    /// </summary>
    public static void Forget(object thing)
    {
        if (_ofThread is { } host && host._slotOf.Remove(thing, out int slot))
            host._objects[slot] = null;
    }

    /// <summary>Registers the types with <see cref="LuaApiAttribute"/> by their names.</summary>
    public void OpenTypes(Assembly assembly)
    {
        foreach (Type type in assembly.GetTypes())
        {
            if (type.GetCustomAttribute<LuaApiAttribute>(inherit: false) is not null && !type.IsGenericTypeDefinition)
                OpenType(type);
        }
    }

    public void OpenType(Type type)
    {
        LuaClass opened = ClassOf(type);
        lua_rawgeti(L, Registry, _common);
        PushText(opened.Name);
        bool isTaken = lua_rawget(L, -2) != Kind.Nil;
        lua_settop(L, -2);
        if (isTaken)
        {
            EngineLog.Error($"Two things that scripts reach are called {opened.Name}; {type} stays out. Give it another name with [LuaApi(Name = …)]");
            lua_settop(L, -2);
            return;
        }

        PushText(opened.Name);
        lua_rawgeti(L, Registry, _newClass);
        lua_pushinteger(L, opened.Id);
        PushText(opened.Name);
        if (!Call(2, 1, null, out string? failure))
            throw new InvalidOperationException(failure);
        lua_rawset(L, -3);
        lua_settop(L, -2);
    }

    /// <summary>Gives a script a copy of a record.</summary>
    /// <exception cref="LuaException">The mod keeps too many copies already.</exception>
    internal void PushCopy(object? record)
    {
        // Collect garbage before refusing a copy: the interpreter does not know the size of copies, and may collect them late.
        string mod = LuaOwner.Current?.Mod ?? "";
        if (_copied.GetValueOrDefault(mod) > MaxCopiedBytes)
            CollectGarbage();
        if (_copied.GetValueOrDefault(mod) > MaxCopiedBytes)
            throw new LuaException("the mod keeps too many copies of records");

        long before = GC.GetAllocatedBytesForCurrentThread();
        object? copy = StoredCopy.Of(record);
        long bytes = GC.GetAllocatedBytesForCurrentThread() - before;
        PushObject(copy);
        if (copy is null)
            return;

        _copies[_slotOf[copy]] = (mod, bytes);
        _copied[mod] = _copied.GetValueOrDefault(mod) + bytes;
    }

    internal void PushObject(object? thing)
    {
        if (thing is null)
        {
            lua_pushnil(L);
            return;
        }

        lua_rawgeti(L, Registry, _held);
        if (_slotOf.TryGetValue(thing, out int slot))
        {
            if (lua_rawgeti(L, -1, slot) == Kind.UserData)
            {
                lua_rotate(L, -2, 1);
                lua_settop(L, -2);
                return;
            }
            lua_settop(L, -2);   // collected, but not yet released
        }

        LuaClass seenAs = ClassOf(thing.GetType());
        if (!_freeSlots.TryPop(out slot))
        {
            slot = _objects.Count;
            _objects.Add(null);
        }
        _objects[slot] = thing;
        _slotOf[thing] = slot;

        *(int*)lua_newuserdatauv(L, sizeof(int), 0) = slot;
        lua_rawgeti(L, Registry, MetatableOf(seenAs));
        lua_setmetatable(L, -2);
        lua_pushvalue(L, -1);
        lua_rawseti(L, -3, slot);
        lua_rotate(L, -2, 1);
        lua_settop(L, -2);
    }

    /// <exception cref="LuaException">The object no longer exists.</exception>
    internal object ObjectAt(int index)
    {
        object? thing = _objects[*(int*)lua_touserdata(L, index)];
        if (thing is null or EngineObject { IsGone: true } or Transform { Object.IsGone: true })
            throw new LuaException("the object no longer exists");
        return thing;
    }

    private void OpenObjects()
    {
        lua_createtable(L, 0, 0);
        lua_createtable(L, 0, 1);
        PushText("__mode");
        PushText("v");
        lua_rawset(L, -3);
        lua_setmetatable(L, -2);
        _held = PopReference();

        for (int i = 0; i < _vectorKeys.Length; i++)
        {
            PushText("xyzwrgba".AsSpan(i, 1));
            _vectorKeys[i] = PopReference();
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Release(nint l)
    {
        // Runs in the middle of any allocation, so it may touch nothing but our own lists.
        LuaHost host = Of(l);
        int slot = *(int*)lua_touserdata(l, 1);
        if (host._copies.Remove(slot, out (string Mod, long Bytes) copy))
            host._copied[copy.Mod] -= copy.Bytes;
        if (host._objects[slot] is { } thing && host._slotOf.TryGetValue(thing, out int current) && current == slot)
            host._slotOf.Remove(thing);
        host._objects[slot] = null;
        host._freeSlots.Push(slot);
        return 0;
    }

    /// <summary>Returns the same object for the same function of a script, so that a registered callback can be found again.</summary>
    internal LuaFunction FunctionAt(int index)
    {
        (nint, LuaOwner?) key = (lua_topointer(L, index), LuaOwner.Current);
        if (_functionOf.TryGetValue(key, out WeakReference<LuaFunction>? weak) && weak.TryGetTarget(out LuaFunction? known))
            return known;

        lua_pushvalue(L, index);
        known = new LuaFunction(this, PopReference(), LuaOwner.Current);
        _functionOf[key] = new WeakReference<LuaFunction>(known);
        return known;
    }

    /// <summary>Pushes a cached string that is often needed.</summary>
    internal void PushKey(string name)
    {
        if (!_keys.TryGetValue(name, out int reference))
        {
            PushText(name);
            _keys.Add(name, reference = PopReference());
        }
        lua_rawgeti(L, Registry, reference);
    }

    /// <summary>Registry reference of the name of a vector's component.</summary>
    internal int VectorKey(int index, bool isColor) => _vectorKeys[isColor ? index + 4 : index];

    private int Describe()
    {
        object? thing = _objects[*(int*)lua_touserdata(L, 1)];
        PushText(thing switch
        {
            null => "an object that no longer exists",
            EngineObject named => named.ToString(),
            _ => ClassOf(thing.GetType()).Name,
        });
        return 1;
    }

    /// <summary>Returns the class for a type, with the members of its exposed base types and interfaces.</summary>
    private LuaClass ClassOf(Type type)
    {
        if (_classOf.TryGetValue(type, out LuaClass? known))
            return known;

        Type? opened = type;
        while (opened is not null && !LuaClass.IsOpened(opened))
            opened = opened.BaseType;
        Type[] interfaces = Array.FindAll(type.GetInterfaces(), LuaClass.IsOpened);
        opened ??= interfaces.FirstOrDefault();
        interfaces = Array.FindAll(interfaces, each => !each.IsAssignableFrom(opened));

        if (opened is not null && opened != type && interfaces.Length == 0)
            known = ClassOf(opened);
        else
            _classes.Add(known = new LuaClass(_classes.Count, opened ?? type, interfaces));
        _classOf.Add(type, known);
        return known;
    }

    private int MetatableOf(LuaClass seenAs)
    {
        if (seenAs.Metatable == 0)
        {
            lua_rawgeti(L, Registry, _newObjects);
            lua_pushinteger(L, seenAs.Id);
            PushText(seenAs.Name);
            if (!Call(2, 1, null, out string? failure))
                throw new InvalidOperationException(failure);
            seenAs.Metatable = PopReference();
        }
        return seenAs.Metatable;
    }

    /// <summary>
    /// Arguments: class, member, whether it is static, whether to set it. Returns what sandbox.lua caches for the next access.
    /// </summary>
    private int Bind()
    {
        LuaClass owner = _classes[(int)lua_tointegerx(L, 1, null)];
        if (lua_type(L, 2) != Kind.Text)
            throw new LuaException($"{owner.Name} has no items; its members have names");
        string name = TextAt(2);
        bool isStatic = lua_toboolean(L, 3) != 0;
        LuaMember member = owner.Bind(name, isStatic, isSetter: lua_toboolean(L, 4) != 0);

        if (member.Constant is { } constant)
        {
            LuaValue<object?>.Push(this, constant);
            PushText("constant");
            return 2;
        }
        PushFunction($"{owner.Name}.{name}", member.Function!, isOfGame: true);
        if (!member.IsMethod)
            return 1;
        lua_pushboolean(L, 1);
        return 2;
    }
}
