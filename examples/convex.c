/*
 * A cutting tool moves over a workpiece and past a clamp. Prints where its parts begin and end to
 * collide with them. Lengths are millimetres.
 */

#include "solid/convex/ConvexCollision.h"

#include <math.h>
#include <stdio.h>

/* The address of a Part is handed to its object as client data, so the array that holds it must
   stay in place while the object is in use. */
typedef struct Part
{
    const char* name;
    DT_Shape* shape;
    DT_Object* object;
} Part;

/* The names index the arrays of parts, and the last one gives their length, so a new part goes
   before it. */
enum
{
    cutter,
    holder,
    toolPartCount
};
enum
{
    workpiece,
    clamp,
    machinePartCount
};

/* What touches now, and where it was first noticed. */
typedef struct Contacts
{
    /* The starts of the two arrays, from which the callback works out the indices. */
    const Part* tool;
    const Part* machine;
    bool touching[toolPartCount][machinePartCount];
    double point[toolPartCount][machinePartCount][3];
} Contacts;

/* Called by DT_Test for a tool part and a machine part that touch. It can set entries but not
   clear them, so main clears them before each test. */
static int32_t enter_contact(void* client_data, void* client1, void* client2, const DT_CollisionRecord* collision)
{
    Contacts* contacts = client_data;
    /* Subtracting the array start turns the client pointer into an index: the holder's address
       less that of the cutter gives 1. */
    const long tool = (const Part*)client1 - contacts->tool;
    const long machine = (const Part*)client2 - contacts->machine;
    contacts->touching[tool][machine] = true;
    for (int i = 0; i < 3; ++i)
        contacts->point[tool][machine][i] = collision->point1[i];
    return 1; /* one contact of two parts is enough */
}

/* A plate with a round hill in its middle. */
static double height_at(double x, double y)
{
    /* The hill is 22 high at (50, 30), about 18.5 at a distance of 10 and 10 at a distance of 20,
       where the cosine reaches zero, so it meets the plate without a step. */
    const double distance = hypot(x - 50, y - 30);
    return distance < 20 ? 10 + 12 * cos(distance * 3.14159265 / 40) : 10;
}

/* Makes the upper surface alone, 50 by 30 cells with two triangles each, 3000 in all. The vertices
   belong to the shape begun last, so it has to be ended before another is started. */
static DT_Shape* make_workpiece(void)
{
    DT_Shape* mesh = DT_NewComplexShape(NULL);
    for (int x = 0; x < 100; x += 2)
    {
        for (int y = 0; y < 60; y += 2)
        {
            const int corners[2][3][2] = {{{0, 0}, {2, 0}, {0, 2}}, {{2, 0}, {2, 2}, {0, 2}}};
            for (int triangle = 0; triangle < 2; ++triangle)
            {
                DT_Begin();
                for (int i = 0; i < 3; ++i)
                {
                    const double u = x + corners[triangle][i][0];
                    const double v = y + corners[triangle][i][1];
                    const double vertex[3] = {u, v, height_at(u, v)};
                    DT_Vertex(vertex);
                }
                DT_End();
            }
        }
    }
    DT_EndComplexShape();
    return mesh;
}

static void place(Part* part, double x, double y, double z)
{
    const double position[3] = {x, y, z};
    DT_SetPosition(part->object, position);
}

int main(void)
{
    Part tool[toolPartCount] = {{"cutter", DT_NewCylinder(4, 40), NULL}, {"holder", DT_NewCylinder(15, 50), NULL}};
    Part machine[machinePartCount] = {{"workpiece", make_workpiece(), NULL}, {"clamp", DT_NewBox(20, 20, 60), NULL}};
    /* Starts with nothing touching, so a contact found at the first position would be reported as
       a new one. */
    Contacts before = {tool, machine, {{false}}, {{{0}}}};
    Contacts now = before;

    /* Only the tool against the machine: neither is tested against itself. */
    DT_Scene* scene = DT_CreateScene();
    DT_RespTable* table = DT_CreateRespTable();
    const uint32_t tool_class = DT_GenResponseClass(table);
    const uint32_t machine_class = DT_GenResponseClass(table);
    /* The callback writes through this pointer, so it is always "now" that a test fills, never
       "before". */
    DT_AddPairResponse(table, tool_class, machine_class, enter_contact, DT_RESPONSE_WITNESSED, &now);

    /* A quaternion with the real part last: a quarter turn about x. */
    const double upright[4] = {sqrt(0.5), 0, 0, sqrt(0.5)}; /* turns the cylinders' axis from y to z */
    for (int i = 0; i < toolPartCount; ++i)
    {
        tool[i].object = DT_CreateObject(&tool[i], tool[i].shape);
        DT_SetOrientation(tool[i].object, upright);
        DT_SetResponseClass(table, tool[i].object, tool_class);
        DT_AddObject(scene, tool[i].object);
    }
    for (int i = 0; i < machinePartCount; ++i)
    {
        machine[i].object = DT_CreateObject(&machine[i], machine[i].shape);
        DT_SetResponseClass(table, machine[i].object, machine_class);
        DT_AddObject(scene, machine[i].object);
    }
    /* The box is centred here, so it fills x from 110 to 130 and z from 0 to 60. */
    place(&machine[clamp], 120, 30, 30);

    /* The tip travels along x, 15 above the table. */
    for (double x = -10; x <= 150; x += 0.25)
    {
        /* Positions are those of the centres. The cutter, 40 long, reaches from 15 to 55, and the
           holder, 50 long, goes on from 55 to 105. The tip is lower than the hill's 22, and the
           holder's end is lower than the clamp's 60, so both meet something on the way. */
        place(&tool[cutter], x, 30, 15 + 20);
        place(&tool[holder], x, 30, 15 + 40 + 25);
        for (int i = 0; i < toolPartCount; ++i)
        {
            for (int k = 0; k < machinePartCount; ++k)
                now.touching[i][k] = false;
        }
        DT_Test(scene, table);
        for (int i = 0; i < toolPartCount; ++i)
        {
            for (int k = 0; k < machinePartCount; ++k)
            {
                /* A contact is printed when it begins or ends, not while it lasts. The holder has
                   a radius of 15, for example, so it meets the clamp near x = 95 and leaves it
                   near 145. */
                if (now.touching[i][k] && !before.touching[i][k])
                    printf("x = %6.2f  %s hits %s at (%.1f, %.1f, %.1f)\n", x, tool[i].name, machine[k].name,
                           now.point[i][k][0], now.point[i][k][1], now.point[i][k][2]);
                if (!now.touching[i][k] && before.touching[i][k])
                    printf("x = %6.2f  %s is clear of %s\n", x, tool[i].name, machine[k].name);
            }
        }
        /* Copies the whole structure, arrays included, so the next test can overwrite "now". */
        before = now;
    }

    /* The scene goes before the objects in it, and each object before the shape it was made from. */
    DT_DestroyScene(scene);
    DT_DestroyRespTable(table);
    for (int i = 0; i < toolPartCount; ++i)
    {
        DT_DestroyObject(tool[i].object);
        DT_DeleteShape(tool[i].shape);
    }
    for (int i = 0; i < machinePartCount; ++i)
    {
        DT_DestroyObject(machine[i].object);
        DT_DeleteShape(machine[i].shape);
    }
    return 0;
}
