#ifndef CONVEX_COLLISION_H
#define CONVEX_COLLISION_H

/*
 * Collisions, distances and casts between convex shapes and meshes. For C99 and C++.
 *
 * Shapes describe geometry, objects place shapes in the world, scenes hold objects that are tested
 * against each other, and response tables say whom to call when they meet.
 *
 * Handles belong to the caller that made them and are given back with the matching Delete or Destroy
 * function, in any order: what others still use lives on inside. No function reports errors. What
 * can't be done, or is asked with a null or destroyed handle or with a number that isn't finite, is
 * left undone, and the result is null, 0 or false; only a distance is then as if the objects were far
 * apart. Coordinates and sizes may be as large as 1e15.
 *
 * Points and vectors are three doubles. Matrices have 16 elements, column after column: 0 to 2, 4 to
 * 6 and 8 to 10 are the images of the axes, 12 to 14 the origin.
 *
 * Threads: queries may run on any number of threads at once, also on the same objects. Objects of
 * one scene may be moved from several threads, each object by one. Nothing may change or be destroyed
 * while a query uses it, and a scene is tested by one thread at a time.
 *
 * A callback may not throw; one that does is taken to have answered "stop".
 */

#include <stdbool.h>
#include <stdint.h>

#if defined(__GNUC__)
#define DT_EXPORT __attribute__((visibility("default")))
#else
#define DT_EXPORT
#endif

#ifdef __cplusplus
extern "C"
{
#endif

    typedef struct DT_Shape DT_Shape;
    typedef struct DT_VertexBase DT_VertexBase;
    typedef struct DT_C_StaticData DT_C_StaticData;
    typedef struct DT_Object DT_Object;
    typedef struct DT_Scene DT_Scene;
    typedef struct DT_RespTable DT_RespTable;
    typedef struct BP_Scene BP_Scene;
    typedef struct BP_Proxy BP_Proxy;

    /* ---- Settings of the process, to be set before queries run ---- */

    /* Distances are found to the square of this part of themselves, closest points to this part of their
     * distance. Less than 1, at first 0.001. */
    DT_EXPORT void DT_SetAccuracy(double relative_error);
    /* Shapes touch when they are closer than the square root of this part of their size. At least 1e-28, at
     * first 2^-52. */
    DT_EXPORT void DT_SetTolerance(double tolerance);

    /* ---- Shapes, around the origin of their own frame ---- */

    DT_EXPORT DT_Shape* DT_NewBox(double x, double y, double z); /* the full lengths of the edges */
    /* The axis of these is y, from -height/2 to height/2. A cone's apex is on top. */
    DT_EXPORT DT_Shape* DT_NewCone(double radius, double height);
    DT_EXPORT DT_Shape* DT_NewCylinder(double radius, double height);
    /* A ball without what is above and below; one that is no higher than the height is whole. */
    DT_EXPORT DT_Shape* DT_NewBarrel(double radius, double height);
    DT_EXPORT DT_Shape* DT_NewDisk(double radius); /* across y */
    DT_EXPORT DT_Shape* DT_NewSphere(double radius);
    DT_EXPORT DT_Shape* DT_NewEllipsoid(double a, double b, double c); /* the semi-axes */
    DT_EXPORT DT_Shape* DT_NewPoint(const double point[3]);
    DT_EXPORT DT_Shape* DT_NewLineSegment(const double source[3], const double target[3]);
    /* Both are made from convex shapes only. */
    DT_EXPORT DT_Shape* DT_NewHull(DT_Shape* first, DT_Shape* second);
    DT_EXPORT DT_Shape* DT_NewMinkowski(DT_Shape* first, DT_Shape* second); /* all sums of two points */
    DT_EXPORT void DT_DeleteShape(DT_Shape* shape);

    /* ---- Meshes and hulls of points ----
     *
     * DT_NewComplexShape opens a mesh, DT_EndComplexShape finishes it. Between them every polygon is
     * DT_Begin, a DT_Vertex for each corner, DT_End. DT_NewPolytope and DT_EndPolytope do the same for the
     * convex hull of all vertices. With a vertex base the corners are given as indices into the caller's
     * array. A thread has one open shape of each kind; a shape can be used when it is finished. A mesh
     * without polygons and a hull without vertices never meet anything. */

    /* Vertices in the caller's array, which outlives the shapes on it: three doubles each, the stride (in
     * bytes, 0 for 24) from one to the next. */
    DT_EXPORT DT_VertexBase* DT_NewVertexBase(const void* pointer, uint32_t stride);
    /* The vertices have moved, there or to another array. The meshes on the base and the objects on those
     * follow. They are without the polygons that have a corner which isn't finite, until it is. */
    DT_EXPORT void DT_ChangeVertexBase(DT_VertexBase* base, const void* pointer);
    DT_EXPORT void DT_DeleteVertexBase(DT_VertexBase* base);

    /* The calling thread's buffer. With it the functions named Unsafe needn't look it up for each vertex. */
    DT_EXPORT DT_C_StaticData* GetUnsafeThreadBuffer(void);

    DT_EXPORT DT_Shape* DT_NewComplexShape(DT_VertexBase* base); /* null: the vertices are given one by one */
    DT_EXPORT void DT_EndComplexShape(void);
    DT_EXPORT DT_Shape* DT_NewPolytope(DT_VertexBase* base);
    DT_EXPORT void DT_EndPolytope(void);

    DT_EXPORT void DT_Begin(void);
    DT_EXPORT void DT_End(void);
    DT_EXPORT void DT_EndUnsafe(DT_C_StaticData* buffer);
    DT_EXPORT void DT_Vertex(const double vertex[3]);
    DT_EXPORT void DT_VertexUnsafe(const double vertex[3], DT_C_StaticData* buffer);
    DT_EXPORT void DT_VertexIndex(uint32_t index); /* a corner; DT_End ends the polygon */
    /* A whole polygon. */
    DT_EXPORT void DT_VertexIndices(uint32_t count, const uint32_t* indices);
    DT_EXPORT void DT_VertexIndicesUnsafe(uint32_t count, const uint32_t* indices, DT_C_StaticData* buffer);
    DT_EXPORT void DT_VertexRange(uint32_t first, uint32_t count);

    /* ---- Objects ---- */

    /* The client pointer comes back in every callback. */
    DT_EXPORT DT_Object* DT_CreateObject(void* client, DT_Shape* shape);
    DT_EXPORT void DT_DestroyObject(DT_Object* object);

    DT_EXPORT void DT_SetPosition(DT_Object* object, const double position[3]);
    /* Any quaternion (x, y, z, w) but 0. Replaces earlier scalings, too. */
    DT_EXPORT void DT_SetOrientation(DT_Object* object, const double quaternion[4]);
    /* Along the object's own axes, on top of earlier scalings. */
    DT_EXPORT void DT_SetScaling(DT_Object* object, const double scaling[3]);
    DT_EXPORT void DT_SetMatrixd(DT_Object* object, const double matrix[16]);
    DT_EXPORT void DT_SetMatrixf(DT_Object* object, const float matrix[16]);
    DT_EXPORT void DT_GetMatrixd(DT_Object* object, double matrix[16]);
    DT_EXPORT void DT_GetMatrixf(DT_Object* object, float matrix[16]);

    /* How far the shape grows, along the axes of its own frame: it is placed and scaled with the margin. */
    DT_EXPORT void DT_SetMargin(DT_Object* object, double margin);
    DT_EXPORT void DT_SetMarginNonuniform(DT_Object* object, const double margin[3]);

    /* The box in the world around the object with its margin. */
    DT_EXPORT void DT_GetBBox(DT_Object* object, double minimum[3], double maximum[3]);

    /* ---- Questions about objects ---- */

    /* Returns the distance between the objects with their margins, and the closest points. When they meet
     * it is 0 and both points are a common one. When they are farther apart than max_distance it is about
     * 1.3e154, the points stay as they were, and the search is short. Where many polygons of a mesh are equally
     * close, as on parallel faces, it may be too large by a millionth of the objects' diameters. */
    DT_EXPORT double DT_GetClosestPair(DT_Object* object1, DT_Object* object2, double max_distance, double point1[3],
                                       double point2[3]);

    /* Casts look at the shapes without the margins. The parameter runs from 0 at the source to 1 at the
     * target. */

    /* Finds where the way to the target first meets the object, not beyond max_parameter. The normal has
     * length 1, or 0 when the source lies inside. */
    DT_EXPORT bool DT_ObjectRayCast(DT_Object* object, const double source[3], const double target[3],
                                    double max_parameter, double* parameter, double normal[3]);

    /* The element is the number of the mesh's polygon, 0 for a convex shape. Another
     * result than 0 ends the search of that object. */
    typedef int32_t (*DT_CastCallback)(void* client_data, void* client, uint32_t element, double entry, double exit);

    /* Moves a convex shape from source to target, placed there by the matrix if there is one, and tells of
     * every element that it passes or ends in: between entry and exit they meet. Returns the number of
     * calls. */
    DT_EXPORT uint32_t DT_ObjectShapeCast(DT_Object* object, DT_Shape* shape, const float* matrix,
                                          const double source[3], const double target[3], DT_CastCallback callback,
                                          void* client_data);

    /* ---- Responses ---- */

    enum
    {
        DT_RESPONSE_NONE = 0,
        DT_RESPONSE_SIMPLE = 1,    /* called when two objects come within the scene's safety distance */
        DT_RESPONSE_WITNESSED = 2, /* called when they meet, with a common point */
        DT_RESPONSE_DEPTH = 3      /* called when they meet, with the points deepest in each other */
    };

    /* The first of each belongs to the object that is passed first. Elements are the numbers of the meshes'
     * polygons, 0 for a convex shape. The points of a simple response are 0. */
    typedef struct DT_CollisionRecord
    {
        double point1[3];
        double point2[3];
        uint32_t element1;
        uint32_t element2;
    } DT_CollisionRecord;

    /* Gets the clients of two objects, that of the smaller response class first. 0 lets the next response
     * of the pair be called; any other result ends the pair. It may not test, change or destroy the scene,
     * its objects or the response table. */
    typedef int32_t (*DT_ResponseCallback)(void* client_data, void* client1, void* client2,
                                           const DT_CollisionRecord* collision);

    DT_EXPORT DT_RespTable* DT_CreateRespTable(void);
    DT_EXPORT void DT_DestroyRespTable(DT_RespTable* table);

    /* Only objects with a class of the table get its responses. Classes are numbered from 0; without memory
     * for another one the result is 0xffffffff. */
    DT_EXPORT uint32_t DT_GenResponseClass(DT_RespTable* table);
    DT_EXPORT void DT_SetResponseClass(DT_RespTable* table, DT_Object* object, uint32_t response_class);
    DT_EXPORT void DT_ClearResponseClass(DT_RespTable* table, DT_Object* object);

    /* For all pairs of objects, for those with a class, for those of two classes. A pair with responses of
     * several types is asked for what the largest demands. Removing takes the callback away once. */
    DT_EXPORT void DT_AddDefaultResponse(DT_RespTable* table, DT_ResponseCallback callback, int32_t type,
                                         void* client_data);
    DT_EXPORT void DT_RemoveDefaultResponse(DT_RespTable* table, DT_ResponseCallback callback);
    DT_EXPORT void DT_AddClassResponse(DT_RespTable* table, uint32_t response_class, DT_ResponseCallback callback,
                                       int32_t type, void* client_data);
    DT_EXPORT void DT_RemoveClassResponse(DT_RespTable* table, uint32_t response_class, DT_ResponseCallback callback);
    DT_EXPORT void DT_AddPairResponse(DT_RespTable* table, uint32_t class1, uint32_t class2,
                                      DT_ResponseCallback callback, int32_t type, void* client_data);
    DT_EXPORT void DT_RemovePairResponse(DT_RespTable* table, uint32_t class1, uint32_t class2,
                                         DT_ResponseCallback callback);

    /* Calls the responses of two objects in this order, with the record as it is. */
    DT_EXPORT void DT_CallResponse(DT_RespTable* table, DT_Object* object1, DT_Object* object2,
                                   const DT_CollisionRecord* collision);

    /* ---- Scenes ---- */

    DT_EXPORT DT_Scene* DT_CreateScene(void);
    DT_EXPORT void DT_DestroyScene(DT_Scene* scene);
    DT_EXPORT void DT_AddObject(DT_Scene* scene, DT_Object* object); /* it may be in several scenes */
    DT_EXPORT void DT_RemoveObject(DT_Scene* scene, DT_Object* object);

    /* Simple responses are called when two objects come this close, along the axes of the first one's
     * frame: the mesh before the convex, otherwise the one created first. Other responses ignore it. */
    DT_EXPORT void DT_SetSafetyDistance(DT_Scene* scene, const double distance[3]);

    /* With early out a test ends when a response returns another value than 0. */
    DT_EXPORT void DT_EnableEarlyOut(DT_Scene* scene);
    DT_EXPORT void DT_DisableEarlyOut(DT_Scene* scene);

    /* Tests all pairs of objects in the order in which they were created. Returns how many collisions
     * responses were called for: every pair of colliding elements counts. When memory ran out before all
     * pairs were tested it is the largest number there is. */
    DT_EXPORT uint32_t DT_Test(DT_Scene* scene, DT_RespTable* table);

    /* Returns the client of the first object on the way, looking past objects with the ignored client.
     * As for one object. */
    DT_EXPORT void* DT_RayCast(DT_Scene* scene, void* ignored_client, const double source[3], const double target[3],
                               double max_parameter, double* parameter, double normal[3]);
    DT_EXPORT uint32_t DT_ShapeCast(DT_Scene* scene, DT_Shape* shape, const float* matrix, const double source[3],
                                    const double target[3], DT_CastCallback callback, void* client_data);

    /* ---- Broad phase: which boxes along the axes overlap ----
     *
     * Boxes are kept in single precision, rounded outward, and overlap when they touch. */

    typedef void (*BP_Callback)(void* client, void* client1, void* client2);
    /* True when there is a hit; it may then lower the parameter, and boxes beyond are left out. */
    typedef bool (*BP_RayCastCallback)(void* context, void* client, const double source[3], const double target[3],
                                       double* parameter);
    typedef int32_t (*BP_BoxCastCallback)(void* context, void* client, const double source[3], const double target[3]);

    /* The callbacks tell when two boxes begin and end to overlap. They may not use the scene. */
    DT_EXPORT BP_Scene* BP_CreateScene(void* client, BP_Callback begin_overlap, BP_Callback end_overlap);
    DT_EXPORT void BP_DestroyScene(BP_Scene* scene); /* with its proxies */
    DT_EXPORT BP_Proxy* BP_CreateProxy(BP_Scene* scene, void* client, const double minimum[3], const double maximum[3]);
    DT_EXPORT void BP_DestroyProxy(BP_Scene* scene, BP_Proxy* proxy);
    DT_EXPORT void BP_SetBBox(BP_Proxy* proxy, const double minimum[3], const double maximum[3]);

    /* Both call back for every box on the way, in the order in which they are reached, and return the
     * client of the last one that had a hit. The box is given around a point that moves to the target. */
    DT_EXPORT void* BP_RayCast(BP_Scene* scene, BP_RayCastCallback callback, void* context, const double source[3],
                               const double target[3], double* parameter);
    DT_EXPORT void* BP_BoxCast(BP_Scene* scene, BP_BoxCastCallback callback, void* context, const double minimum[3],
                               const double maximum[3], const double source[3], const double target[3]);

    /* Only stored: who sets the boxes reads it to know how much to add. */
    DT_EXPORT void BP_SetSceneSafetyMargin(BP_Scene* scene, const double margin[3]);
    DT_EXPORT void BP_GetSceneSafetyMargin(BP_Proxy* proxy, double margin[3]);
    DT_EXPORT bool BP_SceneHasSafetyMargin(BP_Proxy* proxy);

#ifdef __cplusplus
}
#endif

#endif
