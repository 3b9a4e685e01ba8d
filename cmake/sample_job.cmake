# Puts what one job of the sample adventure's generator makes into the installation, and runs the job only when no
# result of the same sources is kept.
#
#     cmake -DSOURCE=job.cpp -DPROGRAM=make_job -DKEPT=folder -DINSTALLATION=folder -P sample_job.cmake
cmake_minimum_required(VERSION 3.25)

get_filename_component(root ${CMAKE_CURRENT_LIST_DIR} DIRECTORY)
get_filename_component(job ${SOURCE} NAME_WE)

# The sources of a job: its own file, the whole of each folder of the generator that it includes from, directly or not,
# and what these include of the writers and of the engine, each header with the source file beside it.
function(find_sources result)
  set(found "")
  set(waiting ${SOURCE})
  while(waiting)
    list(POP_FRONT waiting file)
    if(file IN_LIST found)
      continue()
    endif()
    list(APPEND found ${file})
    file(STRINGS ${file} includes REGEX "^#include \"")
    foreach(line IN LISTS includes)
      if(line MATCHES "\"(sample/generator/.+)/[^/]+\"")
        file(GLOB more ${root}/${CMAKE_MATCH_1}/*.h ${root}/${CMAKE_MATCH_1}/*.cpp)
      elseif(line MATCHES "\"(.+)\\.h\"")
        file(GLOB more ${root}/${CMAKE_MATCH_1}.h ${root}/${CMAKE_MATCH_1}.cpp
          ${root}/src/${CMAKE_MATCH_1}.h ${root}/src/${CMAKE_MATCH_1}.cpp)
      endif()
      list(APPEND waiting ${more})
    endforeach()
    list(REMOVE_DUPLICATES waiting)
  endwhile()
  list(SORT found)
  set(${result} ${found} PARENT_SCOPE)
endfunction()

function(hash_sources result)
  find_sources(sources)
  set(hashes "")
  foreach(file IN LISTS sources)
    file(SHA256 ${file} hash)
    string(APPEND hashes ${hash})
  endforeach()
  string(SHA256 hash "${hashes}")
  string(SUBSTRING ${hash} 0 16 hash)
  set(${result} ${hash} PARENT_SCOPE)
endfunction()

# The newest few stay, for whoever goes back and forth between two versions.
function(forget_old_results)
  file(GLOB results LIST_DIRECTORIES true ${KEPT}/${job}-*)
  set(dated "")
  foreach(folder IN LISTS results)
    file(TIMESTAMP ${folder} time "%s")
    list(APPEND dated "${time} ${folder}")
  endforeach()
  list(SORT dated ORDER DESCENDING)
  list(LENGTH dated count)
  if(count GREATER 5)
    list(SUBLIST dated 5 -1 old)
    list(TRANSFORM old REPLACE "^[0-9]+ (.*)" "\\1")
    file(REMOVE_RECURSE ${old})
  endif()
endfunction()

hash_sources(hash)
set(result ${KEPT}/${job}-${hash})

# Another build may be at the same job: wait for it. A result gets its name only when it is whole.
file(MAKE_DIRECTORY ${KEPT})
file(LOCK ${KEPT}/${job}.lock)
if(NOT EXISTS ${result})
  set(unfinished ${KEPT}/${job}.unfinished)
  file(REMOVE_RECURSE ${unfinished})
  file(MAKE_DIRECTORY ${unfinished})
  # A sketch, which that variable asks for, is for its author's own folder.
  execute_process(COMMAND ${CMAKE_COMMAND} -E env --unset=SKETCH ${PROGRAM} ${unfinished} COMMAND_ERROR_IS_FATAL ANY)
  file(RENAME ${unfinished} ${result})
  forget_old_results()
endif()
file(COPY ${result}/ DESTINATION ${INSTALLATION})
